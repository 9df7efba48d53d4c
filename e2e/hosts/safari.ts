import { inEveryFrame } from './standIn.ts';

declare global {
  interface Window {
    /** The titles of all that was shown beside the browser's window. */
    notices: string[];
  }
}

/**
 * Documented behaviour of Safari on a Mac: it records MP4 only; it lets a page capture the screen, or ask whether it may
 * show notices, only while a press is being handled, and says "denied" at any other time, whatever was decided; it takes
 * no photos, and chooses no loudspeaker.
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

  let isPressed = false;
  for (const press of ['click', 'keydown']) {
    const handle = () => {
      isPressed = true;
      setTimeout(() => (isPressed = false));
    };
    addEventListener(press, handle, true);
  }
  const devices = navigator.mediaDevices;
  const capture = devices?.getDisplayMedia.bind(devices);
  if (capture)
    devices.getDisplayMedia = async (wanted) => {
      if (!isPressed) throw new DOMException('Not called from a user gesture handler.', 'InvalidAccessError');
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
      if (!isPressed) return 'denied';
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
