import {
  growingFile,
  makeFolder,
  openFolder,
  saveInFolder,
} from '../../../media/recordings/recordingsFolder.ts';
import type { Voices } from '../../../protocol/recordings.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { answerBefore } from '../../core/overlays/question.ts';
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
  const { auth, callControl, logger, platform, rcMessenger, texts, toast } = shell;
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

  async function offerFolder() {
    const question = {
      title: t(`${SAVED}.title`),
      text: t(`${SAVED}.textContent`),
      ok: t(`${SAVED}.ok`),
      cancel: t(`${SAVED}.cancel`),
    };
    if ((await answerBefore([], shell, question)) === true) await openFolder().catch(logger.error);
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
    // Whoever signs in next reads nothing about it.
    if (tell(isSaved) || !auth.isLoggedIn()) return;
    if (isSaved) await offerFolder();
    else toast.show({ text: failure, type: 'error' });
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
      void offerFolder();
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
