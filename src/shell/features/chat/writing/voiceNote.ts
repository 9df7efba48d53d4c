import { state } from '../../../../shared/state.ts';
import type { Shell } from '../../../core/shell.ts';
import { createAudioRecorder } from '../voice/audioRecorder.ts';
import { pauseSound } from '../voice/player.ts';

/** In seconds. */
export const LONGEST_RECORDING = 300;

/** A voice message from its first second to its file. */
export function createVoiceNote(
  { logger, service, toast }: Pick<Shell, 'logger' | 'service' | 'toast'>,
  send: (recording: File) => void,
) {
  const recorder = service(createAudioRecorder);
  const seconds = state<number | null>(null);
  let recording: AbortController | undefined;

  function reset() {
    recording?.abort();
    recording = undefined;
    seconds.set(null);
  }

  function fail(text: 'directive.chat.error.microphone' | 'general.label.error', error: unknown) {
    logger.error('Audio-Recorder:', error);
    toast.show({ text, type: 'error' });
  }

  function cancel() {
    reset();
    recorder.cancel().catch(logger.error);
  }

  async function finish(take = send) {
    if (seconds.get() === null) return cancel();
    reset();
    const file = await recorder.stop().catch((error) => fail('general.label.error', error));
    if (file) take(file);
  }

  function tick() {
    const next = (seconds.get() ?? 0) + 1;
    seconds.set(next);
    if (next >= LONGEST_RECORDING) void finish();
  }

  return {
    /** Null while nothing is being recorded. */
    seconds,
    isSupported: recorder.isSupported,
    finish,
    async recordVoice() {
      if (recording) return;
      const { signal } = (recording = new AbortController());
      pauseSound();
      try {
        await recorder.record();
      } catch (error) {
        if (signal.aborted) return;
        reset();
        return fail('directive.chat.error.microphone', error);
      }
      if (signal.aborted) return;
      seconds.set(0);
      const timer = setInterval(tick, 1000);
      signal.addEventListener('abort', () => clearInterval(timer));
    },
    cancel,
  };
}
