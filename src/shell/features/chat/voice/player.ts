import { followRefusal } from '../../../../shared/requests/refusedFiles.ts';
import { state } from '../../../../shared/state.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { restartCallSound } from '../../../core/devices/restartCallSound.ts';
import type { Shell } from '../../../core/shell.ts';
import { openNativeSound } from './nativeSound.ts';

/** A chat's attachment, as the server names it. */
export interface Source {
  address: string;
  fetch(): Promise<Blob>;
}

export interface Playback {
  isLoading: boolean;
  isPlaying: boolean;
  error?: 'fileIsMissing' | 'unsupported' | 'failed';
  /** In seconds; a duration that isn't known is 0. */
  position: number;
  duration: number;
}

interface Sound {
  play(): unknown;
  pause(): void;
}

type Needs = Pick<Shell, 'app' | 'callControl' | 'host' | 'line' | 'logger' | 'platform' | 'toast'>;
type Report = (changes: Partial<Playback>) => void;

const NATIVE_PLAYING = [1, 2];
const NATIVE_PACE = 100;

const known = (seconds: number) => (Number.isFinite(seconds) ? Math.max(0, seconds) : 0);

function playInPage(address: string, report: Report, signal: AbortSignal, needs: Needs): Sound {
  const audio = Object.assign(new Audio(), { preload: 'metadata', src: address });
  followRefusal(audio);
  const progress = () => report({ position: audio.currentTime, duration: known(audio.duration) });
  const listeners = {
    ended() {
      audio.currentTime = 0;
      report({ isPlaying: false });
    },
    playing: () => report({ isPlaying: true }),
    pause() {
      report({ isPlaying: false });
      restartCallSound(needs);
    },
    canplay: () => report({ isLoading: false }),
    error: () => report({ error: 'failed' }),
    timeupdate: progress,
    loadedmetadata: progress,
  };
  for (const [name, listener] of Object.entries(listeners))
    audio.addEventListener(name, listener, { signal });
  signal.addEventListener('abort', () => {
    audio.pause();
    audio.currentTime = 0;
    restartCallSound(needs);
  });
  return audio;
}

/** What most browsers record: the iPhone's own player doesn't know it, newer web views do. */
async function isWebmOrOgg(content: Blob): Promise<boolean> {
  const start = await content.slice(0, 4).text();
  return start.startsWith('\u001AE') || start === 'OggS';
}

/** The iOS app's player reads local files only. */
async function playInHost(source: Source, report: Report, signal: AbortSignal, needs: Needs): Promise<Sound> {
  const { host, logger } = needs;
  const { files, openSound } = host;
  if (!files || !openSound) {
    report({ error: 'unsupported' });
    throw new Error('The host has no player.');
  }
  const content = await source.fetch().catch((cause: unknown) => {
    throw new Error('Could not get file.', { cause });
  });
  if (await isWebmOrOgg(content)) {
    const copy = URL.createObjectURL(content);
    signal.addEventListener('abort', () => URL.revokeObjectURL(copy));
    return playInPage(copy, report, signal, needs);
  }
  const address = await files.write('temporary', `${uuid()}.m4a`, content);
  const removeCopy = () => void files.remove(address).catch(logger.dev);
  if (signal.aborted) removeCopy();
  signal.throwIfAborted();

  let timer: ReturnType<typeof setInterval> | undefined;
  const progress = () =>
    sound.getCurrentPosition((position) =>
      report({ position: known(position), duration: known(sound.getDuration()) }),
    );
  const sound = openNativeSound(needs, openSound, address.replace(/^file:\/\//, ''), {
    onDone() {
      sound.seekTo(0);
      report({ position: 0 });
    },
    onError(error) {
      logger.error('onMediaError', error);
      report({ error: 'failed' });
    },
    onStatus(status) {
      const isPlaying = NATIVE_PLAYING.includes(status);
      clearInterval(timer);
      if (isPlaying && !signal.aborted) timer = setInterval(progress, NATIVE_PACE);
      report({ isPlaying });
    },
  });
  signal.addEventListener('abort', () => {
    clearInterval(timer);
    sound.stop();
    sound.release();
    removeCopy();
  });
  report({ isLoading: false });
  return {
    play() {
      sound.play({ numberOfLoops: 1, playAudioWhenScreenIsLocked: true });
      sound.setVolume('1.0');
    },
    pause: () => sound.pause(),
  };
}

let pauseLast = () => {};
/** Pauses the sound that was begun last: people listen to one at a time, and to none while they speak. */
export const pauseSound = () => pauseLast();

/** Plays one sound of a chat. */
export function createPlayer(needs: Needs) {
  const { line, logger, platform, toast } = needs;
  const playback = state<Playback>({ isLoading: true, isPlaying: false, position: 0, duration: 0 });
  const report: Report = (changes) => playback.set({ ...playback.get(), ...changes });
  let loading: Promise<Sound> | undefined;

  async function open(source: Source | undefined, signal: AbortSignal) {
    report({ error: source ? undefined : 'fileIsMissing', isPlaying: false });
    if (!source) throw new Error('The file is missing.');
    return platform.iOSApp
      ? playInHost(source, report, signal, needs)
      : playInPage(source.address, report, signal, needs);
  }

  function begin(source: Source | undefined, signal: AbortSignal) {
    loading = open(source, signal);
    loading.catch((error: unknown) => {
      if (signal.aborted) return;
      logger.error('Audio-Player:', error);
      report({ error: playback.get().error ?? 'failed' });
    });
  }

  return {
    playback,
    /** It is silent again, and released, when the signal ends. */
    load(source: Source | undefined, signal: AbortSignal) {
      begin(source, signal);
      // Sounds mostly fail with the line: load again once it is back.
      const tryAgain = () => line.isUp.get() && playback.get().error === 'failed' && begin(source, signal);
      signal.addEventListener('abort', line.isUp.watch(tryAgain));
    },
    async toggle() {
      try {
        const sound = await loading;
        if (playback.get().isPlaying) return sound?.pause();
        pauseSound();
        pauseLast = () => playback.get().isPlaying && sound?.pause();
        await sound?.play();
      } catch (error) {
        logger.error('Audio-Player:', error);
        toast.show({ text: 'general.label.error', type: 'error' });
      }
    },
  };
}
