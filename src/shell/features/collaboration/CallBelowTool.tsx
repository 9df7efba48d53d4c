import { CallStrip } from '../../../ui/CallStrip.tsx';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { shownName } from '../../core/call/partyOf.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

/** The call's buttons below a tool that covers the conference, in which the member is still heard and seen. */
export default function CallBelowTool() {
  const { broadcasts, line, rcMessenger, sessionControl } = useShell();
  const t = useTexts();
  const { isAlone, isJoined, microphone, since, waiting } = useValue(sessionControl.live);
  const isLineUp = useValue(line.isUp);
  if (!isJoined) return null;
  const callNews =
    waiting === undefined
      ? isAlone && t('views.conference.text.alone')
      : t('views.notification.service.joinRequestText', { inquirer: shownName(t, waiting) });
  const news = isLineUp ? callNews : t('dialog.offline.text.noInternetConnection');
  return (
    <CallStrip
      since={since}
      microphone={microphone}
      onMicrophone={() => rcMessenger.send('conference:toggle-microphone', undefined)}
      hangUpLabel={t('dialog.contacts.outgoingCall.button.hangUp')}
      onHangUp={() => broadcasts.send('conference:leave', undefined)}
    >
      <output>{news}</output>
    </CallStrip>
  );
}
