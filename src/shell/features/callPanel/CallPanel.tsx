import { useId, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Tabs } from '../../../ui/Tabs.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { Participants } from '../participants/Participants.tsx';
import { createParticipantsService } from '../participants/participantsService.ts';
import { NoxaChat } from './NoxaChat.tsx';

import './callPanel.css';

/** Nothing opens it: people use `widgets/features/conference/chat/` and `participants/` beside it. */
export default function CallPanel({ onClose }: { onClose(): void }) {
  const { service } = useShell();
  const t = useTexts();
  const id = useId();
  const [tab, setTab] = useState<'chat' | 'participants'>('chat');
  const { lists, hasJoinRequests } = service(createParticipantsService);
  useValue(lists);
  return (
    <div className={hasJoinRequests() ? 'call-panel has-join-requests' : 'call-panel'}>
      <DialogBar title={t('views.conference.sidenav.title.chat')} onClose={onClose} />
      <Tabs<typeof tab>
        tabs={[
          ['chat', t('views.conference.sidenav.label.chat')],
          ['participants', t('views.conference.sidenav.label.participants')],
        ]}
        value={tab}
        onChange={setTab}
        panelId={id}
      />
      <div id={id} role="tabpanel">
        {tab === 'chat' ? <NoxaChat /> : <Participants />}
      </div>
    </div>
  );
}
