import { loadImage, sizeOfPicture, toJpeg } from '../../../../media/pictures.ts';
import { inTime } from '../../../../shared/pause.ts';

/** The standard types lack `grabFrame`. */
type FrameCapture = ImageCapture & { grabFrame?(): Promise<ImageBitmap> };

/** In ms. A shared screen on which nothing moves sends no next frame. */
const LONGEST_WAIT_FOR_FRAME = 1000;

/** In ms. Some browsers never answer when the camera refuses. */
const LONGEST_WAIT_FOR_PHOTO = 5000;

const captureOf = (track: MediaStreamTrack): FrameCapture | undefined =>
  'ImageCapture' in globalThis ? new ImageCapture(track) : undefined;

const fromBitmap = (bitmap: ImageBitmap) => toJpeg(bitmap, bitmap).finally(() => bitmap.close());

/** Takes the next frame of the track that the stage shows, or without one the picture on the stage. */
export async function grabFrame(track: MediaStreamTrack): Promise<HTMLImageElement> {
  const next = captureOf(track)
    ?.grabFrame?.()
    .catch(() => undefined);
  const frame = await inTime(next, LONGEST_WAIT_FOR_FRAME);
  if (frame) return fromBitmap(frame);
  const video = document.querySelector<HTMLVideoElement>('#main-video');
  const size = video && (await sizeOfPicture(video));
  if (!video || !size?.width) throw new Error('The stage shows no picture.');
  return toJpeg(video, size);
}

/**
 * Takes a photo as large as the camera can. Many cameras film, and yet take no photo: then a frame of the same moment
 * does.
 */
export async function takePhoto(track: MediaStreamTrack): Promise<HTMLImageElement> {
  const frame = grabFrame(track);
  frame.catch(() => {});
  return (
    (await inTime(
      photograph(track).catch(() => undefined),
      LONGEST_WAIT_FOR_PHOTO,
    )) ?? frame
  );
}

async function photograph(track: MediaStreamTrack): Promise<HTMLImageElement | undefined> {
  const camera = captureOf(track);
  if (!camera) return undefined;
  const { imageHeight, imageWidth, fillLightMode } = await camera.getPhotoCapabilities();
  const photo = await camera.takePhoto({
    imageHeight: imageHeight?.max,
    imageWidth: imageWidth?.max,
    ...(fillLightMode?.length ? { fillLightMode: 'auto' } : {}),
  });
  if ('createImageBitmap' in globalThis) return fromBitmap(await createImageBitmap(photo));
  const address = URL.createObjectURL(photo);
  const image = await loadImage(address).finally(() => URL.revokeObjectURL(address));
  return toJpeg(image, image);
}
