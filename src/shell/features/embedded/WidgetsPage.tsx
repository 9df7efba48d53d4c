import { useEffect, useLayoutEffect, useState } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { answerFrame } from '../../components/embedding/answerFrame.ts';
import RcWrapper from '../../components/embedding/RcWrapper.tsx';
import { useInnerScreens } from '../../components/embedding/useInnerScreens.ts';
import type { Transition } from '../../core/router/router.ts';
import { useShell } from '../../core/useShell.ts';
import { prepareCall } from '../call/prepareCall.ts';
import { forgetCall, rememberCall, returnTo } from '../call/returning.ts';
import { answerWidgets, cancelJoin, rememberJoin, widgetsPages } from './widgetsPages.ts';

const LONGEST_ENTRY = 30_000;

/**
 * In ms. How long a phone stays awake for somebody who reads its number out or waits to be let in. Once it is locked,
 * only a push message reaches it, which guests and browsers don't get.
 */
const WAITING_TIME = 10 * 60_000;

/** The page of every feature whose screen is the widgets app's. */
export default function WidgetsPage() {
  const page = useValue(useShell().router.current);
  // Another call or another feature is another visit.
  return page && <WidgetsScreen key={`${page.name} ${page.params.joinID}`} page={page} />;
}

export function WidgetsScreen({ page: { name, params } }: { page: Transition }) {
  const shell = useShell();
  const [record] = useState(() => widgetsPages[name]);
  // A link may have brought the call that the address doesn't name.
  const [joinID] = useState(() => params.joinID || shell.intent.getIntentState().params.joinID);
  const [isPressedFor] = useState(params.autoJoin === true);
  const callID = String(joinID ?? '').split('/', 1)[0]!;
  const wanted = record?.route(record.isJoin ? { ...params, joinID } : params) ?? '/';
  const opened = useInnerScreens(wanted);
  const [asked, setAsked] = useState<string>();
  // This isn't read from the address, which anybody can write.
  const [interrupted] = useState(() => returnTo(callID, shell.platform));
  const entersAtOnce = isPressedFor || interrupted !== undefined;

  // A person who enters at once sees nothing of this page, unless they are asked something.
  useLayoutEffect(() => {
    if (!record?.isJoin || !entersAtOnce) return;
    const { loader } = shell;
    loader.show('views.conference.loader.establishCall');
    const limit = setTimeout(loader.hide, LONGEST_ENTRY);
    return () => clearTimeout(limit);
  }, [shell, record, entersAtOnce]);

  useLayoutEffect(() => {
    if (name !== 'GET_SERVICE' && !record?.isJoin) return;
    const { allowSleep, keepAlive } = shell.app;
    keepAlive();
    const limit = setTimeout(allowSleep, WAITING_TIME);
    return () => {
      clearTimeout(limit);
      allowSleep();
    };
  }, [shell, name, record]);

  useEffect(() => {
    if (!record) return;
    let isWanted = false;
    let hasJoined = false;
    let hasLeft = false;
    const wasIn = interrupted?.wasIn ?? false;
    let wasHeard = interrupted?.wasHeard;
    let staying: Promise<void> | undefined;
    if (record.isJoin) {
      prepareCall(shell, (error) => {
        staying = shell.lateCode.reloadIfOutdated(error);
      });
    }
    // A person who reloads the page before it could lead them on still wants into the call.
    const remember = () =>
      (entersAtOnce || isWanted) && rememberCall({ callID, wasIn: isWanted || wasIn, wasHeard });
    addEventListener('pagehide', remember);
    const forget = shell.rcMessenger.onReady(() => {
      if (record.isJoin) rememberJoin(shell);
      answerFrame(shell, (route) => {
        setAsked(route);
        // The new screen knows nothing of the window that the old one had for itself.
        shell.broadcasts.send('react:feature:set-fullscreen', { feature: name, enabled: false });
      });
      answerWidgets(shell, record, async () => {
        isWanted = true;
        // If the call's page can't open, a person who had entered would leave at once, and might end the call for the
        // others.
        await staying;
        hasJoined = !hasLeft;
        return hasJoined;
      });
      shell.rcMessenger.on('conference:lobby-opened', () => {
        // There the person may switch their microphone off.
        wasHeard = false;
        shell.loader.hide();
      });
      shell.rcMessenger.on('conference:address-opened', (opened) => {
        if (record.isJoin && opened.callID === callID && entersAtOnce) opened.enterAtOnce(wasIn, wasHeard);
      });
    });
    return () => {
      hasLeft = true;
      forget();
      removeEventListener('pagehide', remember);
      if (!record.isJoin) return;
      // When the person comes back to this page later, they must not enter the call by that alone.
      forgetCall();
      if (!hasJoined) cancelJoin(shell, callID);
    };
  }, [shell, record, name, callID, entersAtOnce, interrupted]);

  return <RcWrapper path={asked ?? opened} />;
}
