import { inShell } from './standIn.ts';

declare global {
  interface StandIns {
    /** How many sounds were opened and not released. */
    openSounds: number;
  }
}

/** The iOS app's recorder and player. It records a second of silence, and plays nothing but local files. */
export const soundPlugin = inShell(() => {
  const [RUNNING, PAUSED, STOPPED] = [2, 3, 4];
  const { standIns } = window;
  standIns.openSounds = 0;

  function silence() {
    const words = (...numbers: number[]) => new Uint32Array(numbers);
    const format = words(16, 0x1_0001, 8000, 16_000, 0x10_0002);
    const pieces = ['RIFF', words(16_036), 'WAVEfmt ', format, 'data', words(16_000), new Uint8Array(16_000)];
    return new Blob(pieces, { type: 'audio/mp4' });
  }

  function Media(
    path: string,
    done: () => void,
    failed: (error: object) => void,
    tell: (status: number) => void,
  ) {
    const address = path.startsWith('/') ? `file://${path}` : `file:///tmp/${path}`;
    const audio = new Audio();
    audio.addEventListener('playing', () => tell(RUNNING));
    audio.addEventListener('pause', () => tell(audio.ended ? STOPPED : PAUSED));
    audio.addEventListener('ended', done);
    standIns.openSounds++;
    return {
      startRecord: () => setTimeout(() => (/\.(m4a|wav)$/.test(path) ? tell(RUNNING) : failed({ code: 1 }))),
      stopRecord() {
        standIns.files.set(address, silence());
        tell(STOPPED);
      },
      play() {
        const file = standIns.files.get(address);
        if (!file) return failed({ code: 1 });
        audio.src ||= URL.createObjectURL(file);
        audio.play().catch(failed);
      },
      pause: () => audio.pause(),
      stop: () => audio.pause(),
      release: () => standIns.openSounds--,
      setVolume: (volume: string) => (audio.volume = Number(volume)),
      seekTo: (milliseconds: number) => (audio.currentTime = milliseconds / 1000),
      getDuration: () => audio.duration || -1,
      getCurrentPosition: (answer: (position: number) => void) => setTimeout(answer, 0, audio.currentTime),
    };
  }

  Object.assign(window, { Media });
});
