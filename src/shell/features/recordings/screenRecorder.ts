import { makeFolder, openFolder } from '../../../media/recordings/recordingsFolder.ts';
import type { Voices } from '../../../protocol/recordings.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { isAgreed } from '../../core/overlays/question.ts';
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
  'callControl' | 'dialogs' | 'logger' | 'platform' | 'rcMessenger' | 'texts' | 'toast'
>;

/**
 * Records the desktop program's window with the call's sound into the home folder. Other hosts have none.
 * Nothing starts it: people record by `widgets/features/conference/desktop/recordingController.ts`.
 */
export function createScreenRecorder({
  callControl,
  dialogs,
  logger,
  platform,
  rcMessenger,
  texts,
  toast,
}: Needs) {
  if (!platform.desktopApp) return undefined;
  const { t } = texts;
  let running: AbortController | undefined;
  makeFolder(logger.info).catch(logger.error);

  const fileName = () =>
    `${new Date().toISOString().replaceAll(':', '.')}-recorded_session-${callControl.getCallID()}.webm`;

  async function offerFolder() {
    const question = {
      title: t(`${SAVED}.title`),
      text: t(`${SAVED}.textContent`),
      ok: t(`${SAVED}.ok`),
      cancel: t(`${SAVED}.cancel`),
    };
    if (await isAgreed(dialogs, question)) await openFolder().catch(logger.error);
  }

  async function record(): Promise<void> {
    if (running) return;
    const life = (running = new AbortController());
    let voices = SILENCE;
    rcMessenger.send('mediastream:lend-voices', { take: (lent) => (voices = lent) });
    try {
      const { recordWindow } = await loadCode(() => import('../../../media/recordings/windowRecorder.ts'));
      await recordWindow({
        // As the window is called now: a ringing call or a notification renames it for a while.
        title: document.title,
        fileName,
        voices,
        logger,
        options: OPTIONS,
        sliceLength: SLICE_LENGTH,
        signal: life.signal,
        onStart: () => toast.show({ text: 'dialog.screenRecorder.recordSession' }),
      });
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
