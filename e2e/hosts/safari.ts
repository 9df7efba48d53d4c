import { inEveryFrame } from './standIn.ts';

/**
 * Documented behaviour of Safari 17.4: it records MP4 only; it lets a page capture the screen, or ask whether it may
 * show notices, only while a press is being handled.
 */
export const safari = inEveryFrame(() => {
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
  const ask = Notification.requestPermission.bind(Notification);
  Notification.requestPermission = async () => (isPressed ? ask() : 'denied');
});
