import { loadCode } from '../../../../shared/loadCode.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { createNotices } from '../notices/notices.ts';
import { RECORDING_CHUNK_LENGTH, recordingName, recordingOptions } from '../recording/recordingOptions.ts';
import { voicesOf } from '../recording/voicesOf.ts';

type Needs = Pick<
  Widgets,
  'createLogger' | 'frame' | 'service' | 'shellBridge' | 'translationService' | 'widgetsStore'
>;

/** The desktop program's recorder of its own window, with the call's sound. */
export function createRecordingController({
  createLogger,
  frame,
  service,
  shellBridge,
  translationService,
  widgetsStore,
}: Needs) {
  const logger = createLogger('Recording Controller');
  const { isJoined, mediaStreams } = service(createConference);
  const { showCustomSnackbar } = service(createNotices);
  const status = state<'idle' | 'starting' | 'recording' | 'saving'>('idle');
  const recordingDialogOpen = state(false);
  let running: { life: AbortController; handedOver: Promise<void> } | undefined;

  function tell(isSaved: boolean): boolean {
    if (window.closed) return false;
    const isWanted = status.get() === 'saving';
    running = undefined;
    status.set('idle');
    if (!isJoined()) return false;
    if (!isSaved) showCustomSnackbar('RECORDING_FAILED');
    // The disk is full, or the picture has ended.
    else if (!isWanted) showCustomSnackbar('RECORDING_BROKE_OFF');
    if (isSaved) recordingDialogOpen.set(true);
    return true;
  }

  /** Settles once the shell has the recording. */
  async function run(life: AbortController): Promise<void> {
    const { options } = recordingOptions(widgetsStore.getState().settings.recording, 'stream');
    const name = recordingName(new Date(), options.mimeType);
    const failure = translationService.get()('conference.notification.recording.failed');
    const presence = new AbortController();
    const end = () => {
      if (presence.signal.aborted) return;
      presence.abort();
      shellBridge.send('recording:ended', { failure, tell });
    };
    // A recorder says nothing more once its page goes.
    frame.addEventListener('pagehide', end, presence);
    try {
      const { recordWindow } = await loadCode(() => import('../../../../media/recordings/windowRecorder.ts'));
      await recordWindow({
        title: parent.document.title,
        voices: voicesOf(mediaStreams),
        options,
        sliceLength: RECORDING_CHUNK_LENGTH,
        signal: life.signal,
        logger,
        onSlice: (slice) => shellBridge.send('recording:slice', { name, slice, stop: () => life.abort() }),
        onStart() {
          status.set('recording');
          showCustomSnackbar('RECORDING_STARTED');
        },
      });
    } catch (error) {
      console.error(error);
    }
    end();
  }

  return {
    status,
    recordingDialogOpen,
    record(): void {
      if (running) return;
      logger.info('RECORDER: RECORDING');
      status.set('starting');
      const life = new AbortController();
      running = { life, handedOver: run(life) };
    },
    saveRecord(): Promise<void> | undefined {
      if (!running) return undefined;
      logger.info('RECORDER: SAVING');
      status.set('saving');
      running.life.abort();
      return running.handedOver;
    },
  };
}

export function saveBeforeLeaving({ service }: Needs, signal: AbortSignal): void {
  const { saveRecord } = service(createRecordingController);
  service(createConference).beforeLeaving(saveRecord, { signal });
  signal.addEventListener('abort', () => void saveRecord());
}
