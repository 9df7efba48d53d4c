import { sizeOfPicture } from '../../../media/pictures.ts';
import type { Platform } from '../../core/platform.ts';
import type { Size } from '../collaboration/zoom/zoomEngine.ts';
import { readNativeView } from '../nativePictures/nativePictures.ts';

/** The native view is as large as the screen; the video is the band in its middle. */
export function middleBand(view: Size, video: Size) {
  const scale = Math.min(view.width / video.width, view.height / video.height);
  const [width, height] = [video.width * scale, video.height * scale];
  return [(view.width - width) / 2, (view.height - height) / 2, width, height] as const;
}

async function shownPicture(
  isNative: boolean,
): Promise<{ frame: CanvasImageSource; frameSize: Size; size: Size }> {
  if (isNative) {
    const { frame, size } = await readNativeView();
    return { frame, frameSize: frame, size };
  }
  const screen = document.querySelector<HTMLIFrameElement>('iframe[name="rc-frame"]')?.contentDocument;
  const video = screen?.querySelector<HTMLVideoElement>('#main-video');
  if (!video) throw new Error('The conference shows no video.');
  const size = await sizeOfPicture(video);
  return { frame: video, frameSize: size, size };
}

/** What the conference shows now, as a data address. Rejects when it shows nothing. */
export async function takeSnapshot({ iOSApp, vuzix }: Pick<Platform, 'iOSApp' | 'vuzix'>): Promise<string> {
  const { frame, frameSize, size } = await shownPicture(iOSApp);
  if (!size.width || !size.height) throw new Error('The video has no picture.');
  const canvas = Object.assign(document.createElement('canvas'), size);
  canvas.getContext('2d')?.drawImage(frame, ...middleBand(frameSize, size), 0, 0, size.width, size.height);
  return canvas.toDataURL(iOSApp || vuzix ? 'image/png' : 'image/jpeg');
}
