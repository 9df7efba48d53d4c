import { inShell, type PhoneWindow } from './standIn.ts';

declare const window: PhoneWindow & { cordova: { plugins: { iosrtc: object } } };

declare global {
  interface StandIns {
    /** How many sounds were opened and not released. */
    openSounds: number;
    /** The call is neither heard nor hears. */
    isCallSilent?: boolean;
    /** Plays a telephone call from its first word to the last. */
    answerTelephone(): void;
  }
}

/**
 * The iOS app's recorder and player. It records a second of silence, and plays nothing but local files, and of these
 * none that a browser records as WebM or Ogg. Documented behaviour of the plugin: it takes the app's one audio session, and leaves it closed; so a call has to open it anew.
 * The same after a telephone call, whose end the system doesn't always tell.
 */
export const soundPlugin = inShell(() => {
  const [RUNNING, PAUSED, STOPPED] = [2, 3, 4];
  const { standIns } = window;
  standIns.openSounds = 0;
  const takeSession = () => {
    standIns.isCallSilent = true;
  };
  standIns.answerTelephone = () => {
    standIns.tell('pause');
    takeSession();
    standIns.tell('resume');
  };
  Object.assign(window.cordova.plugins.iosrtc, {
    initAudioDevices() {
      standIns.isCallSilent = false;
      standIns.audioRoutes.push('builtin-receiver');
    },
  });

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
    audio.addEventListener('pause', takeSession);
    audio.addEventListener('playing', () => tell(RUNNING));
    audio.addEventListener('pause', () => tell(audio.ended ? STOPPED : PAUSED));
    audio.addEventListener('ended', done);
    standIns.openSounds++;
    return {
      startRecord() {
        takeSession();
        setTimeout(() => (/\.(m4a|wav)$/.test(path) ? tell(RUNNING) : failed({ code: 1 })));
      },
      stopRecord() {
        standIns.files.set(address, silence());
        tell(STOPPED);
      },
      async play() {
        const file = standIns.files.get(address);
        if (!file) return failed({ code: 1 });
        const start = await file.slice(0, 4).text();
        if (start.startsWith('\u001AE') || start === 'OggS') return failed({ code: 4 });
        takeSession();
        audio.src ||= URL.createObjectURL(file);
        audio.play().catch(failed);
      },
      pause: () => audio.pause(),
      stop: () => audio.pause(),
      release() {
        standIns.openSounds--;
        takeSession();
      },
      setVolume: (volume: string) => (audio.volume = Number(volume)),
      seekTo: (milliseconds: number) => (audio.currentTime = milliseconds / 1000),
      getDuration: () => audio.duration || -1,
      getCurrentPosition: (answer: (position: number) => void) => setTimeout(answer, 0, audio.currentTime),
    };
  }

  Object.assign(window, { Media });
});
