import { useEffect, useState } from 'react';

import { pause } from '../../../shared/pause.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { StatusPage, WayOut } from '../../../ui/notices/StatusPage.tsx';
import { useSignOut } from '../../components/useSignOut.ts';
import { isCallElsewhere } from '../../core/connection.ts';
import { isAgreed } from '../../core/overlays/question.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

const RELOAD_DELAY = 1000;

/** The account went on elsewhere; here it rests until the person comes back. */
export default function OtherInstanceLoggedIn() {
  const { app, auth, connection, dialogs, platform, router } = useShell();
  const t = useTexts();
  const signOut = useSignOut();
  const isLoggedIn = useValue(auth.user).role !== undefined;
  const [wasLoggedIn, setLoggedIn] = useState(isLoggedIn);
  // A window that rests from its start may open this page before it knows who is signed in.
  if (isLoggedIn && !wasLoggedIn) setLoggedIn(true);

  useEffect(() => {
    connection.unregister();
    dialogs.cancelAll();
  }, [connection, dialogs]);

  const leave = async () => {
    if (!(await signOut({ isSure: true }))) return;
    await Promise.all([auth.whenSignedOut(), pause(RELOAD_DELAY)]);
    app.reload();
  };

  const goOn = async () => {
    const question = {
      title: t('admin.calls.text.areYouSureToTerminteCall'),
      text: t('general.error.alreadyInAConference'),
      ok: t('admin.calls.button.endCall'),
      cancel: t('general.button.cancel'),
    };
    if ((await isCallElsewhere()) && !(await isAgreed(dialogs, question))) return;
    // A form that was begun here waits out of reach, and no question could save it.
    dialogs.cancelPersonal();
    router.uncover();
    // Reloads the page that was open, and not the start page, so that what was begun there comes back.
    if (platform.desktopApp) app.reload();
    else location.reload();
  };
  const resting = t('views.otherInstanceLoggedIn.text.cannotUseInstanceAnymore');

  return (
    <StatusPage
      icon="devices_other"
      // Customers have no account that could be in use: they have opened another window.
      title={wasLoggedIn ? t('views.otherInstanceLoggedIn.heading.youHaveBeenDisconnected') : resting}
      text={wasLoggedIn ? t('views.otherInstanceLoggedIn.text.yourAccountIsUsed') : undefined}
      waysOut={
        <>
          <WayOut onClick={() => void goOn()}>
            {t('views.otherInstanceLoggedIn.button.reloadApplication')}
          </WayOut>
          {wasLoggedIn && (
            <WayOut isPrimary={false} onClick={() => void leave()}>
              {t('views.shell.button.logout')}
            </WayOut>
          )}
        </>
      }
    >
      {wasLoggedIn && <p>{resting}</p>}
    </StatusPage>
  );
}
