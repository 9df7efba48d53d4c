import type { Point, ZoomSync } from '../../../../protocol/whiteboard.ts';

export type Size = Record<'width' | 'height', number>;

/** Which part of a picture a canvas shows. Points are in canvas pixels, offsets count from the picture's centre. */
export interface ZoomViewState extends ZoomSync {
  /** A press that may move the view. It stays with the overview or the canvas on which it began. */
  grab?: { on: 'overview' | 'canvas'; from: Point; isDragging: boolean };
  /** The two fingers of a pinch. */
  fingers?: { distance: number; centre: Point };
}

const ORIGIN = { x: 0, y: 0 };
export const UNZOOMED: ZoomViewState = {
  zoomIn: ORIGIN,
  zoomed: 1,
  coords: ORIGIN,
  movedTo: ORIGIN,
  zoomsteps: 0,
};

const LARGEST_ZOOM = 8;
const ZOOM_RATE = 0.03;
const WHEEL_RATE = 0.25;
const PINCH_RATE = 0.5;

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/** An offset that keeps the shown window inside the picture. */
const inside = ({ x, y }: Point, { width, height }: Size): Point => ({
  x: clamp(x, -width / 2, width / 2),
  y: clamp(y, -height / 2, height / 2),
});

const offsetOf = ({ x, y }: Point, size: Size) =>
  inside({ x: x - size.width / 2, y: y - size.height / 2 }, size);

/** The shown part in pixels of the picture, and the transform that shows it. */
export function viewWindow({ zoomed: zoom, zoomIn }: ZoomViewState, { width, height }: Size) {
  const translateX = (1 - zoom) * (width / 2 + zoomIn.x);
  const translateY = (1 - zoom) * (height / 2 + zoomIn.y);
  return {
    zoom,
    translateX,
    translateY,
    startX: -translateX / zoom,
    startY: -translateY / zoom,
    width: width / zoom,
    height: height / zoom,
  };
}

/** The point of the picture that shows at a point of the canvas. */
export function pictureAt(view: ZoomViewState, { x, y }: Point, size: Size): Point {
  const { startX, startY, zoom } = viewWindow(view, size);
  return { x: startX + x / zoom, y: startY + y / zoom };
}

/** The place of the overview on the canvas. */
export function overviewFrame({ width, height }: Size) {
  const margin = 0.02 * width;
  return { x: 0.9 * width - margin, y: 0.9 * height - margin, width: 0.1 * width, height: 0.1 * height };
}

/** Whether a point lies on the overview. There is none while all of the picture shows. */
export function isOnOverview(view: ZoomViewState, point: Point, size: Size): boolean {
  const { x, y, width, height } = overviewFrame(size);
  return view.zoomed > 1 && point.x > x && point.x < x + width && point.y > y && point.y < y + height;
}

export function grab(view: ZoomViewState, from: Point, size: Size): ZoomViewState {
  const on = isOnOverview(view, from, size) ? 'overview' : 'canvas';
  return { ...view, coords: from, grab: { on, from, isDragging: false } };
}

export function move(view: ZoomViewState, coords: Point, size: Size): ZoomViewState {
  if (!view.grab) return { ...view, coords };
  const dragged = { ...view, coords, grab: { ...view.grab, isDragging: true } };
  if (view.grab.on === 'overview') {
    const frame = overviewFrame(size);
    const x = ((coords.x - frame.x) * size.width) / frame.width;
    const y = ((coords.y - frame.y) * size.height) / frame.height;
    const offset = offsetOf({ x, y }, size);
    return { ...dragged, zoomIn: offset, movedTo: offset };
  }
  const { from } = view.grab;
  const pan = (axis: keyof Point) => view.movedTo[axis] + (from[axis] - coords[axis]) / (0.5 * view.zoomed);
  return { ...dragged, zoomIn: inside({ x: pan('x'), y: pan('y') }, size) };
}

/** Ends a drag or a pinch. */
export const release = (view: ZoomViewState): ZoomViewState => ({ ...zoomSync(view), movedTo: view.zoomIn });

/** The first step turns about the pointer, later ones about the same anchor. */
function zoomBy(view: ZoomViewState, delta: number, coords: Point, size: Size): ZoomViewState {
  const zoomed = clamp(view.zoomed + ZOOM_RATE * delta, 1, LARGEST_ZOOM);
  const step = zoomed < LARGEST_ZOOM ? Math.sign(delta) : 0;
  // Steps differ in size, so a zoomed view always counts at least one: to other members none means "unzoomed".
  const zoomsteps = zoomed > 1 ? Math.max(view.zoomsteps + step, 1) : 0;
  const next = { ...view, coords, zoomed, zoomsteps };
  if (view.zoomed > 1) return next;
  const anchor = offsetOf(coords, size);
  return { ...next, zoomIn: anchor, movedTo: anchor };
}

export const wheel = (view: ZoomViewState, deltaY: number, at: Point, size: Size) =>
  zoomBy(view, -deltaY * WHEEL_RATE, at, size);

/** Zooms by the two fingers as they lie now. What lay under them stays there. The first call only measures them. */
export function pinch(view: ZoomViewState, one: Point, other: Point, size: Size): ZoomViewState {
  const distance = Math.hypot(one.x - other.x, one.y - other.y);
  const centre = { x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 };
  const last = view.fingers ?? { distance, centre };
  const next = zoomBy(release(view), (distance - last.distance) * PINCH_RATE, centre, size);
  const { zoomed } = next;
  const held = pictureAt(view, last.centre, size);
  const under = (axis: keyof Point) => (zoomed * held[axis] - centre[axis]) / (zoomed - 1);
  const zoomIn = zoomed > 1 ? offsetOf({ x: under('x'), y: under('y') }, size) : next.zoomIn;
  return { ...next, zoomIn, movedTo: zoomIn, fingers: { distance, centre } };
}

export const zoomSync = ({ zoomIn, zoomed, coords, movedTo, zoomsteps }: ZoomViewState): ZoomSync => ({
  zoomIn,
  zoomed,
  coords,
  movedTo,
  zoomsteps,
});

/** Takes over another member's view. A drag or pinch of this member goes on from there. */
export const adopt = (view: ZoomViewState, sync: ZoomSync, size: Size): ZoomViewState => ({
  ...view,
  ...zoomSync(sync),
  zoomIn: inside(sync.zoomIn, size),
  movedTo: inside(sync.movedTo, size),
});
