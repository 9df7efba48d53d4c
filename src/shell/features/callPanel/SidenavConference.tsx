import { useEffect } from 'react';

import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { SidePanel } from '../../frame/navigation/SidePanel.tsx';
import { createParticipantsService } from '../participants/participantsService.ts';
import { createChatProvider } from './chatProvider.ts';

const CallPanel = lazyPart(() => import('./CallPanel.tsx'));

/**
 * The call's chat and its participants, beside the conference. Both listen while it is closed.
 * Nothing opens it: people use `widgets/features/conference/chat/` and `participants/` beside it.
 */
export function SidenavConference({ onClose }: { onClose(): void }) {
  const { service } = useShell();
  const t = useTexts();
  useEffect(() => {
    service(createChatProvider);
    service(createParticipantsService).initialize();
  }, [service]);
  return (
    <SidePanel panel="chat" label={t('views.conference.sidenav.title.chat')}>
      <CallPanel onClose={onClose} />
    </SidePanel>
  );
}
