import { pause } from '../shared/pause.ts';

/** In ms. A call that gets another session has its picture back in less. */
const LONGEST_EXCHANGE = 2000;

/** What the camera plugin of the phone apps is asked with. */
export type CameraOptions = Record<string, number | boolean>;

declare global {
  /** The shell's window has this for the widgets app: only there the phone apps offer their facilities. */
  interface Window {
    parentTakeIosRTCSnapshot?(): Promise<HTMLImageElement>;
    parentTakeNativeSnapshot?(options: CameraOptions): Promise<HTMLImageElement>;
  }
  interface Navigator {
    camera?: {
      getPicture(done: (base64: string) => void, failed: (error: unknown) => void, options: object): void;
    };
  }
}

export function loadImage(address: string, crossOrigin?: 'anonymous'): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image();
    image.addEventListener('load', () => resolve(image));
    image.addEventListener('error', () => reject(new Error('The picture cannot be read.')));
    if (crossOrigin) image.crossOrigin = crossOrigin;
    image.src = address;
  });
}

type Size = Record<'width' | 'height', number>;

/** A loaded image whose source is a JPEG data address. */
export async function toJpeg(picture: CanvasImageSource, { width, height }: Size): Promise<HTMLImageElement> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  return loadImage(canvas.toDataURL('image/jpeg'));
}

/** The size of what it shows. While its picture is exchanged it has none, and is waited for. */
export async function sizeOfPicture(video: HTMLVideoElement): Promise<Size> {
  const end = Date.now() + LONGEST_EXCHANGE;
  while (!video.videoWidth && Date.now() < end) await pause(50);
  return { width: video.videoWidth, height: video.videoHeight };
}
