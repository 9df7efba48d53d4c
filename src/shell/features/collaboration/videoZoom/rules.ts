import type { Point } from '../../../../protocol/whiteboard.ts';
import type { Size } from '../zoom/zoomEngine.ts';

export interface VideoSettings extends Size {
  frameRate: number;
}

/** The largest rectangle of the picture's shape that fits into the box, in its middle. */
export function letterbox(picture: Size, box: Size) {
  const scale = Math.min(box.width / picture.width, box.height / picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  return { left: (box.width - width) / 2, top: (box.height - height) / 2, width, height };
}

/**
 * The size and shape of the picture by the track, or else by the element. A phone's own camera reports the same size
 * however it is held: there `isLandscape` decides.
 */
export function videoSettings(track: MediaTrackSettings, shown: Size, isLandscape?: boolean): VideoSettings {
  const { width, height } =
    track.width && track.height ? { width: track.width, height: track.height } : shown;
  const isTurned = isLandscape !== undefined && isLandscape !== width > height;
  return {
    width: isTurned ? height : width,
    height: isTurned ? width : height,
    frameRate: track.frameRate && track.frameRate >= 50 ? track.frameRate : 60,
  };
}

/** Whether a press and its release point at a spot, and don't move the view. */
export function isPointing(from: Point, to: Point, { zoom, isTouch }: { zoom: number; isTouch: boolean }) {
  const slid = Math.max(Math.abs(to.x - from.x), Math.abs(to.y - from.y));
  if (zoom !== 1) return slid <= 3;
  return !isTouch || slid <= 5;
}

/** The overview's opacity one frame later. */
export const fade = (opacity: number, zoom: number) =>
  zoom > 1 ? Math.min(opacity + 0.04, 1) : Math.max(opacity - 0.08, 0);
