import { loadCode } from '../../../../shared/loadCode.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { createNotices } from '../notices/notices.ts';
import { RECORDING_CHUNK_LENGTH, recordingName, recordingOptions } from '../recording/recordingOptions.ts';
import { voicesOf } from '../recording/voicesOf.ts';

type Needs = Pick<Widgets, 'createLogger' | 'service' | 'widgetsStore'>;

/** The desktop program's recorder of its own window, with the call's sound. */
export function createRecordingController({ createLogger, service, widgetsStore }: Needs) {
  const logger = createLogger('Recording Controller');
  const { mediaStreams } = service(createConference);
  const { showCustomSnackbar } = service(createNotices);
  const status = state<'idle' | 'starting' | 'recording' | 'saving'>('idle');
  const recordingDialogOpen = state(false);
  let running: { life: AbortController; finished: Promise<void> } | undefined;

  async function run(signal: AbortSignal): Promise<void> {
    const { options } = recordingOptions(widgetsStore.getState().settings.recording, 'stream');
    try {
      const { recordWindow } = await loadCode(() => import('../../../../media/recordings/windowRecorder.ts'));
      await recordWindow({
        title: parent.document.title,
        fileName: () => recordingName(new Date(), options.mimeType),
        voices: voicesOf(mediaStreams),
        options,
        sliceLength: RECORDING_CHUNK_LENGTH,
        signal,
        logger,
        onStart() {
          status.set('recording');
          showCustomSnackbar('RECORDING_STARTED');
        },
      });
      recordingDialogOpen.set(true);
    } catch (error) {
      console.error(error);
      showCustomSnackbar('RECORDING_FAILED');
    }
    running = undefined;
    status.set('idle');
  }

  return {
    status,
    recordingDialogOpen,
    record(): void {
      if (running) return;
      logger.info('RECORDER: RECORDING');
      status.set('starting');
      const life = new AbortController();
      running = { life, finished: run(life.signal) };
    },
    saveRecord(): Promise<void> | undefined {
      if (!running) return undefined;
      logger.info('RECORDER: SAVING');
      status.set('saving');
      running.life.abort();
      return running.finished;
    },
  };
}

export function saveBeforeLeaving({ service }: Needs, signal: AbortSignal): void {
  const { saveRecord } = service(createRecordingController);
  service(createConference).beforeLeaving(saveRecord, { signal });
  signal.addEventListener('abort', () => void saveRecord());
}
