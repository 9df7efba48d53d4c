import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { isAgreed } from '../../core/overlays/question.ts';
import type { Shell } from '../../core/shell.ts';

const MODULE = 'recordingOptIn';
const TEXT = 'conference.recording.optin.confirm';

type Needs = Pick<Shell, 'broadcasts' | 'callControl' | 'dialogs' | 'logger' | 'texts' | 'toast'>;

/**
 * Asks the user when another member wants to record the call, and tells who declined.
 * Only other clients ask so: this one's conference has `recording/RecordingConsentDialogs.tsx`.
 */
export function createOptInService({ broadcasts, callControl, dialogs, logger, texts, toast }: Needs): void {
  const { isOtherClientRequestingRecording } = callControl;
  const { t } = texts;
  let question: AbortController | undefined;

  function endRequest() {
    question?.abort();
    question = undefined;
    isOtherClientRequestingRecording.set(false);
  }

  async function askForConsent() {
    isOtherClientRequestingRecording.set(true);
    // The one answer goes to everybody who asks meanwhile.
    if (question) return;
    const { signal } = (question = new AbortController());
    const optin = await isAgreed(
      dialogs,
      {
        title: t(`${TEXT}.title`),
        text: t(`${TEXT}.textContent`),
        ok: t(`${TEXT}.ok`),
        cancel: t(`${TEXT}.cancel`),
      },
      { signal, kind: 'mustAnswer' },
    );
    if (signal.aborted) return;
    question = undefined;
    logger.info(optin ? 'Recording request confirmed.' : 'Recording request declined.');
    if (!optin) endRequest();
    const user = callControl.getCurrentUserOrId();
    callControl.sendBroadcastCallMessage(MODULE, 'MESSAGE', { action: 'RESPONSE', optin, user });
  }

  callControl.registerForMessage(MODULE);
  broadcasts.on(`callControl:MESSAGE:${MODULE}`, (message) => {
    const { action, optin, user } = fieldsOf(message?.body);
    if (callControl.getCallID() === '') return;
    if (action === 'REQUEST') void askForConsent();
    if (action !== 'RESPONSE' || optin !== false) return;
    endRequest();
    toast.show({
      text: `${t('views.conference.notification.recordingDeclined')}${fieldsOf(user).name ?? ''}`,
    });
  });
  broadcasts.on('conference:stoppedRecording', () => isOtherClientRequestingRecording.set(false));
  broadcasts.on('callControl:callEnded', endRequest);
}
