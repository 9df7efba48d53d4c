import {
  growingFile,
  makeFolder,
  openFolder,
  saveInFolder,
} from '../../../media/recordings/recordingsFolder.ts';
import type { Voices } from '../../../protocol/recordings.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import type { Wording } from '../../core/overlays/Confirm.tsx';
import { answerBefore, isAgreed } from '../../core/overlays/question.ts';
import type { Shell } from '../../core/shell.ts';

const OPTIONS = {
  mimeType: 'video/webm;codecs=vp9',
  audioBitsPerSecond: 1_000_000,
  bitsPerSecond: 1_000_000,
};
const SLICE_LENGTH = 3000;
const SILENCE: Voices = { get: () => [], watch: () => () => {} };
const SAVED = 'dialog.screenRecorder.wasSaved';

type Needs = Pick<
  Shell,
  | 'auth'
  | 'broadcasts'
  | 'callControl'
  | 'dialogs'
  | 'logger'
  | 'platform'
  | 'rcMessenger'
  | 'texts'
  | 'toast'
>;

/**
 * Keeps recordings of the desktop program's window in the home folder. Other hosts have none. Nothing starts its own:
 * people record by `widgets/features/conference/desktop/recordingController.ts`, which hands over what it has recorded.
 */
export function createScreenRecorder(shell: Needs) {
  const { auth, broadcasts, callControl, dialogs, logger, platform, rcMessenger, texts, toast } = shell;
  if (!platform.desktopApp) return undefined;
  const { t } = texts;
  let running: AbortController | undefined;
  /** What the conference screen records. */
  let callFile: ReturnType<typeof growingFile> | undefined;
  makeFolder(logger.info).catch(logger.error);

  const fileName = () =>
    `${new Date().toISOString().replaceAll(':', '.')}-recorded_session-${callControl.getCallID()}.webm`;

  async function save(name: string, media: Blob): Promise<boolean> {
    try {
      await saveInFolder(name, media, logger.info);
      logger.info('RECORDER: WEBM SAVED');
      return true;
    } catch (error) {
      logger.error('RECORDER: ERROR WHILE WRITING FILE', error);
      return false;
    }
  }

  /** Asks when no call runs. A question that a call has interrupted is asked again after it. */
  async function isAgreedAfterCall(question: Wording): Promise<boolean> {
    if (callControl.getCallID())
      await new Promise<void>((resolve) => {
        const forget = broadcasts.on('callControl:callEnded', () => {
          forget();
          resolve();
        });
      });
    // Whoever signs in next is asked nothing about it.
    if (!auth.isLoggedIn()) return false;
    const answer = await answerBefore(['callControl:callEstablished'], shell, question);
    return answer === 'overtaken' ? isAgreedAfterCall(question) : answer === true;
  }

  async function offerFolder(ask: typeof isAgreedAfterCall) {
    const question = {
      title: t(`${SAVED}.title`),
      text: t(`${SAVED}.textContent`),
      ok: t(`${SAVED}.ok`),
      cancel: t(`${SAVED}.cancel`),
    };
    if (await ask(question)) await openFolder().catch(logger.error);
  }

  rcMessenger.on('recording:slice', ({ name, slice, stop }) => {
    callFile ??= growingFile(name, logger.info);
    // A copy, because the slice goes with its frame.
    callFile.add(new Blob([slice])).catch((error: unknown) => {
      logger.error('RECORDER: ERROR WHILE WRITING FILE', error);
      stop();
    });
  });
  rcMessenger.on('recording:ended', async ({ failure, tell }) => {
    const file = callFile;
    callFile = undefined;
    const isSaved = (await file?.close()) === true;
    if (isSaved) logger.info('RECORDER: WEBM SAVED');
    if (tell(isSaved)) return;
    if (isSaved) return offerFolder(isAgreedAfterCall);
    const title = t('feature.title.recording');
    await isAgreedAfterCall({ title, text: failure, ok: t('general.button.ok') });
  });

  async function record(): Promise<void> {
    if (running) return;
    const life = (running = new AbortController());
    let voices = SILENCE;
    rcMessenger.send('mediastream:lend-voices', { take: (lent) => (voices = lent) });
    try {
      const { recordWindow } = await loadCode(() => import('../../../media/recordings/windowRecorder.ts'));
      const slices: Blob[] = [];
      await recordWindow({
        // The title is read now: a ringing call or a notification renames the window for a while.
        title: document.title,
        voices,
        logger,
        options: OPTIONS,
        sliceLength: SLICE_LENGTH,
        signal: life.signal,
        onSlice: (slice) => slices.push(slice),
        onStart: () => toast.show({ text: 'dialog.screenRecorder.recordSession' }),
      });
      if (!(await save(fileName(), new Blob(slices)))) throw new Error('The recording was not saved.');
      void offerFolder((question) => isAgreed(dialogs, question));
    } catch (error) {
      logger.error(error);
      toast.show({ text: 'general.label.error', type: 'error' });
    }
    if (running === life) running = undefined;
  }

  function saveRecord() {
    running?.abort();
    running = undefined;
  }

  return {
    record,
    saveRecord,
    /** What was recorded is saved all the same. */
    cancelRecord: saveRecord,
    isRecordable: () => !running,
    isRecording: () => running !== undefined,
  };
}
