import { hasCaptureSources } from './desktopHost.ts';
import { iosMedia } from './iosMedia.ts';

export type CaptureDevices = Pick<MediaDevices, 'getUserMedia'> &
  Partial<Pick<MediaDevices, 'getDisplayMedia'>>;

interface Device {
  isIOSApp(): boolean;
  isDesktopHost(): boolean;
  isHmt1(): boolean;
  isVuzix(): boolean;
}

type OldCapture = (
  constraints: MediaStreamConstraints | undefined,
  done: (stream: MediaStream) => void,
  failed: (error: unknown) => void,
) => void;

interface Browser {
  userAgent: string;
  /** Browsers offer none to pages that are neither https nor on this machine. */
  mediaDevices?: CaptureDevices;
  getUserMedia?: OldCapture;
  webkitGetUserMedia?: OldCapture;
}

/** How this host opens camera, microphone and screen. */
export function captureDevices(device: Device, browser: Browser = navigator): CaptureDevices | undefined {
  if (device.isIOSApp()) return { getUserMedia: async (constraints) => iosMedia().getUserMedia(constraints) };

  // The web views of these glasses know only the older function.
  const oldCapture = browser.getUserMedia ?? browser.webkitGetUserMedia;
  const isNameless = !/Chrom(e|ium)\/\d/.test(browser.userAgent);
  if (oldCapture && (device.isHmt1() || (device.isVuzix() && isNameless))) {
    return {
      getUserMedia: (constraints) =>
        new Promise((resolve, reject) => oldCapture.call(browser, constraints, resolve, reject)),
    };
  }

  const { mediaDevices } = browser;
  if (!mediaDevices || !device.isDesktopHost()) return mediaDevices;
  // The desktop program gives a screen to a page that asks for a camera and names the screen as its source.
  const getUserMedia = (constraints?: MediaStreamConstraints) => mediaDevices.getUserMedia(constraints);
  return {
    getUserMedia,
    // The desktop program hands over its modules late: only then is it known whether it lists screens and windows.
    getDisplayMedia: async (constraints) =>
      hasCaptureSources() || !mediaDevices.getDisplayMedia
        ? getUserMedia(constraints)
        : mediaDevices.getDisplayMedia(constraints),
  };
}
