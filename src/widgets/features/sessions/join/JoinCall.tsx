import { useEffect, useEffectEvent } from 'react';

import { useNow } from '../../../../ui/hooks/useNow.ts';
import { FullscreenLoader } from '../../../../ui/notices/Loader.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { lazyScreen } from '../../../app/screen/lazyScreen.tsx';
import { useService, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceScreen } from '../../conference/conferenceScreen.ts';
import { createJoining } from './joining.ts';
import { isTurnedAway, viewOf } from './joinRules.ts';
import { joinSlice } from './joinSlice.ts';

// A person who calls or is called enters at once, and needs none of these pages' code.
const JoinPages = lazyScreen(() => import('./JoinPages.tsx'));

/** Where everybody enters a call: at once, or through the lobby. */
export default function JoinCall({ params }: ScreenProps) {
  const { callID = '', inviteID = '' } = params;
  const { shellBridge } = useWidgets();
  const joining = useService(createJoining);
  const now = useNow();
  const view = viewOf(useWidgetsState(joinSlice.of), now);

  const mayLookAgain = useEffectEvent(() => isTurnedAway(view));

  useEffect(() => {
    let life = new AbortController();
    const open = () => void joining.requestCall({ callID, inviteID }, life.signal);
    open();
    // In an app, a link that is pressed again opens no new page. Another route, such as a call's, ends this screen.
    const stopWaiting = shellBridge.on('route', (next) => {
      if (!next.startsWith(`/join/${callID}`) || !mayLookAgain()) return;
      life.abort();
      life = new AbortController();
      open();
    });
    return () => {
      stopWaiting();
      life.abort();
    };
  }, [joining, shellBridge, callID, inviteID]);

  // The call's code loads while the server answers.
  useEffect(() => conferenceScreen.preload(), []);

  if (view === 'loading') return <FullscreenLoader />;
  return <JoinPages view={view} inviteID={inviteID} now={now} />;
}
