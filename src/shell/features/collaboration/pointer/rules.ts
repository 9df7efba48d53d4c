import type { PointerColor } from '../../../../protocol/pointer.ts';
import type { Size } from '../zoom/zoomEngine.ts';

/** The two pictures of a call. This member's role decides which of them shows. */
export interface CallVideos {
  local: HTMLVideoElement | null;
  remote: HTMLVideoElement | null;
}

export interface Ring {
  x: number;
  y: number;
  radius: number;
  color?: PointerColor;
}

const WHITE = { r: 255, g: 255, b: 255 };
/** Phones refuse a canvas that is much larger. */
const LONGEST_SIDE = 4096;

/** Turns a share of the length into pixels. Some clients send percent instead of a share. */
export const pixelOf = (value: number, length: number) =>
  Math.floor((value > 1 ? value / 100 : value) * length);

/**
 * The size of the canvas in pixels. It is finer than the picture, so that a ring's edge is smooth on a large screen.
 */
export function bitmapFor(resolution: Size, element: Size, window: Size): Size {
  const long = ({ width, height }: Size) => Math.max(width, height);
  const base = resolution.width > 50 && resolution.height > 50 ? resolution : element;
  const wanted = Math.max(2 * Math.round(long(window) / long(element)), 1);
  const factor = Math.min(wanted, LONGEST_SIDE / long(base));
  return { width: Math.round(base.width * factor), height: Math.round(base.height * factor) };
}

/** A ring fades as it grows. */
export function drawRing(context: CanvasRenderingContext2D, { x, y, radius, color }: Ring, largest: number) {
  const { r, g, b } = color ?? WHITE;
  context.fillStyle = `rgba(${r}, ${g}, ${b}, ${Math.max(1 - radius / largest, 0)})`;
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fill();
}
