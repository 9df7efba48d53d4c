import { inEveryFrame } from './standIn.ts';

declare global {
  interface Window {
    /** The titles of all that was shown beside the browser's window. */
    notices: string[];
    /** The addresses of all files that were heard. */
    sounds: string[];
    /** What the browser knows of the whole page, whichever frame it happened in. */
    safari?: { isPressed: boolean; mayCapture: boolean };
  }
}

/**
 * Documented behaviour of Safari: it records MP4 only; it lets a page capture the screen, or ask whether it may show
 * notices, only while a press is being handled, and says "denied" at any other time, whatever was decided; it takes no
 * photos, and chooses no loudspeaker.
 *
 * A sound plays only if it is, or was once, loaded or played in a press; one of a call also while the page has an open
 * microphone. Touching down is no press. Each page hears of loudspeakers, and of the devices' names, only after it has
 * used a camera or microphone. `print` doesn't wait.
 */
export const safari = inEveryFrame(() => {
  for (const [owner, name] of [
    [HTMLMediaElement.prototype, 'setSinkId'],
    [window, 'ImageCapture'],
    [window, 'requestIdleCallback'],
  ] as const)
    Reflect.deleteProperty(owner, name);
  Object.defineProperty(navigator, 'platform', { value: 'MacIntel' });

  const isSupported = (type: string) => /^(audio|video)\/mp4$/.test(type);
  window.MediaRecorder = class extends MediaRecorder {
    static isTypeSupported = isSupported;
    constructor(stream: MediaStream, options: MediaRecorderOptions = {}) {
      if (options.mimeType && !isSupported(options.mimeType)) throw new DOMException('', 'NotSupportedError');
      super(stream, { ...options, mimeType: options.mimeType ?? 'video/mp4' });
    }
  };

  const page = (top!.safari ??= { isPressed: false, mayCapture: false });
  for (const press of ['click', 'keydown']) {
    const handle = () => {
      page.isPressed = true;
      setTimeout(() => (page.isPressed = false));
    };
    addEventListener(press, handle, true);
  }

  const devices = navigator.mediaDevices;
  const captured: MediaStreamTrack[] = [];
  if (devices) {
    const capture = devices.getUserMedia.bind(devices);
    devices.getUserMedia = async (wanted) => {
      const stream = await capture(wanted);
      page.mayCapture = true;
      captured.push(...stream.getTracks());
      return stream;
    };
    const list = devices.enumerateDevices.bind(devices);
    devices.enumerateDevices = async () => {
      const all = await list();
      if (page.mayCapture) return all;
      const kinds = new Set(all.map(({ kind }) => kind).filter((kind) => kind !== 'audiooutput'));
      return [...kinds].map((kind) => ({ kind, deviceId: '', groupId: '', label: '' }) as MediaDeviceInfo);
    };
  }

  window.sounds = [];
  const free = new WeakSet<HTMLAudioElement>();
  function mayPlay(sound: HTMLAudioElement) {
    if (page.isPressed) free.add(sound);
    const isCapturing = captured.some(({ enabled, readyState }) => enabled && readyState === 'live');
    return free.has(sound) || (sound.srcObject !== null && isCapturing);
  }
  const { load, play } = HTMLAudioElement.prototype;
  Object.assign(HTMLAudioElement.prototype, {
    load(this: HTMLAudioElement) {
      mayPlay(this);
      load.call(this);
    },
    async play(this: HTMLAudioElement) {
      if (!mayPlay(this)) throw new DOMException('', 'NotAllowedError');
      await play.call(this);
      if (this.src) window.sounds.push(this.src);
    },
  });
  const stopEarly = ({ target }: Event) => {
    if (target instanceof HTMLAudioElement && !mayPlay(target)) target.pause();
  };
  addEventListener('play', stopEarly, true);
  window.print = () => {};

  const capture = devices?.getDisplayMedia.bind(devices);
  if (capture)
    devices.getDisplayMedia = async (wanted) => {
      if (!page.isPressed)
        throw new DOMException('Not called from a user gesture handler.', 'InvalidAccessError');
      return capture(wanted);
    };

  window.notices = [];
  /**
   * The person allows notifications when they are asked. The entry `mayNotify` of the page's storage says that they did
   * so before.
   */
  class Notice extends EventTarget {
    static get permission() {
      return localStorage.getItem('mayNotify') ? 'granted' : 'default';
    }
    static async requestPermission() {
      if (!page.isPressed) return 'denied';
      localStorage.setItem('mayNotify', 'true');
      return 'granted';
    }
    constructor(title: string) {
      super();
      if (Notice.permission === 'granted') window.notices.push(title);
    }
    close() {}
  }
  Object.assign(window, { Notification: Notice });
});
