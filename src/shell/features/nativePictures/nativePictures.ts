import { loadImage, sizeOfPicture, toJpeg, type CameraOptions } from '../../../media/pictures.ts';

/** The iOS app gives `render` to an element behind which it draws. */
type NativeVideo = HTMLVideoElement & { render?: { save(done: (base64: string) => void): void } };

/** All that the native view shows, and the size of the video in it. */
export async function readNativeView() {
  const video = document.querySelector<NativeVideo>('#iosrtc-video');
  const size = video && (await sizeOfPicture(video));
  // Another picture may have brought another view.
  const view = video?.render;
  if (!size || !view) throw new Error('No native video is drawn.');
  const base64 = await new Promise<string>((resolve) => view.save(resolve));
  const frame = await loadImage(`data:image/jpg;base64,${base64.replace(/[\r\n]/g, '')}`);
  return { frame, size };
}

export async function takeNativeFrame(): Promise<HTMLImageElement> {
  const { frame, size } = await readNativeView();
  return toJpeg(frame, size);
}

export async function takeNativePhoto(options: CameraOptions): Promise<HTMLImageElement> {
  const { camera } = navigator;
  if (!camera) throw new Error('native camera plugin not available');
  const answer = await new Promise<string>((resolve, reject) => camera.getPicture(resolve, reject, options));
  // Older plugins leave out the beginning.
  const photo = await loadImage(answer.startsWith('data:') ? answer : `data:image/jpeg;base64,${answer}`);
  return toJpeg(photo, photo);
}
