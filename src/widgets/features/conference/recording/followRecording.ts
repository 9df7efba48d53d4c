import type { RecordingType } from '../../../../protocol/conference.ts';
import { loadCode } from '../../../../shared/loadCode.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice, initialConference } from '../conferenceSlice.ts';
import type { NoticeKey } from '../notices/customSnackbars.ts';
import { createNotices } from '../notices/notices.ts';
import { createRecordingCrypto } from './recordingCrypto.ts';
import { createScreenPicker } from './screenPicker.ts';

const loadRecorder = () => loadCode(() => import('./recordService.ts'));

/** Where a tab notes which call it records. A reload ends the recording, and leaves the note. */
const RECORDED = 'recorded-call';

/** Records as long as the conference says that this client does. If it can't, it tells the conference. */
export function followRecording(widgets: Widgets, signal: AbortSignal): void {
  const { createLogger, service, shellBridge, widgetsStore } = widgets;
  const { beforeLeaving, isJoined, sendConferenceAction, sent, states } = service(createConference);
  const { addSnackbarToQueue, textOf } = service(createNotices);
  let seen = initialConference.currentParticipant;
  let running: { life: AbortController; finished: Promise<void> } | undefined;

  async function record(type: RecordingType, life: AbortController): Promise<void> {
    let outcome: NoticeKey = 'RECORDING_STOPPED';
    sessionStorage.setItem(RECORDED, conferenceSlice.of(widgetsStore.getState()).call.callID);
    try {
      await (await loadRecorder()).recordCall(widgets, type, life.signal);
    } catch (error) {
      createLogger('Record-Service').error(error);
      outcome = 'RECORDING_CANCELLED';
    }
    sessionStorage.removeItem(RECORDED);
    if (isJoined()) addSnackbarToQueue(outcome);
    // After the call this screen is gone, so the shell shows the notice.
    else shellBridge.send('recording:outcome', { text: textOf(outcome) });
    createLogger('Conference-Recording').info('Stopped.');
    if (running?.life !== life) return;
    running = undefined;
    if (!life.signal.aborted) tellStop();
  }

  function tellReload({ callID }: { callID: string }): void {
    if (running || sessionStorage.getItem(RECORDED) !== callID) return;
    sessionStorage.removeItem(RECORDED);
    addSnackbarToQueue('RECORDING_STOPPED');
  }

  function tellStop(): void {
    if (isJoined()) sendConferenceAction({ name: 'stop_recording', params: {}, destination: 'all' });
  }

  function stopRecording(): Promise<void> | undefined {
    running?.life.abort();
    return running?.finished;
  }

  function update(): void {
    const before = seen;
    seen = conferenceSlice.of(widgetsStore.getState()).currentParticipant;
    const { isRecording, isRequestingRecording, recordingType } = seen.live.metadata;
    // If either fails, that shows when a recording needs them.
    if (seen.isLoggedIn && !before.isLoggedIn)
      service(createRecordingCrypto)
        .validateEncryptionKey()
        .catch(() => {});
    if (isRequestingRecording && !before.live.metadata.isRequestingRecording) loadRecorder().catch(() => {});
    if (!isRequestingRecording && !isRecording) service(createScreenPicker).drop();

    if (Boolean(isRecording) === Boolean(before.live.metadata.isRecording)) return;
    if (!isRecording) {
      void stopRecording();
      tellStop();
    } else if (recordingType === 'stream' || recordingType === 'screen') {
      const life = new AbortController();
      running = { life, finished: record(recordingType, life) };
    }
  }

  update();
  states.on('complete', tellReload, { signal });
  // The conference's answer may take as long as the line is away.
  sent.on('stop_recording', () => void stopRecording(), { signal });
  beforeLeaving(stopRecording, { signal });
  signal.addEventListener('abort', widgetsStore.subscribe(update));
  signal.addEventListener('abort', () => {
    service(createScreenPicker).drop();
    void stopRecording();
  });
}
