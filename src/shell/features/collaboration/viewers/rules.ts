import type { PdfTextSelection, PdfViewState, VideoPlaybackState } from '../../../../protocol/viewers.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { isNumber } from '../../../../shared/checks/isNumber.ts';

const MOST_RECTANGLES = 2000;
const SMALLEST_ZOOM = 0.1;
const LARGEST_ZOOM = 10;

/** The part of another member's view that a receiver uses. */
export type SharedView = Pick<PdfViewState, 'page' | 'scrollX' | 'scrollY' | 'viewportX' | 'selection'>;

const isWhole = (value: unknown): value is number => Number.isInteger(value);
const numberOf = (value: unknown) => (isNumber(value) ? value : 0);

const isRectangle = (value: unknown): value is PdfTextSelection['coords'][number] =>
  Array.isArray(value) && value.length === 4 && value.every(isNumber);

function readSelection(selection: unknown): PdfTextSelection | null {
  const { index, coords } = fieldsOf(selection);
  if (!isWhole(index) || !Array.isArray(coords)) return null;
  return { index, coords: coords.slice(0, MOST_RECTANGLES).filter(isRectangle) };
}

/** In ms. The time that a message has waited at the server. */
export const latenessOf = (data: unknown) => Math.max(numberOf(fieldsOf(data).late), 0);

/** In ms. The time since the event that a message tells of. */
export const ageOf = (data: unknown) => Math.max(numberOf(fieldsOf(data).age), 0) + latenessOf(data);

export function readView(data: unknown): SharedView | undefined {
  const { page, scrollX, scrollY, viewportX, selection } = fieldsOf(data);
  if (!isWhole(page) || page < 1) return undefined;
  return {
    page,
    scrollX: numberOf(scrollX),
    scrollY: numberOf(scrollY),
    viewportX: numberOf(viewportX),
    selection: readSelection(selection),
  };
}

/** The zoom at which a page that takes `ownShare` of the width at `zoom` takes `wantedShare` of it. */
export function adaptZoom(zoom: number, ownShare: number, wantedShare: number): number {
  const adapted = (zoom * wantedShare) / ownShare;
  if (!isNumber(adapted) || adapted <= 0) return zoom;
  return Math.min(Math.max(Math.round(adapted * 10) / 10, SMALLEST_ZOOM), LARGEST_ZOOM);
}

const MOVES = ['page', 'zoom', 'scrollX', 'scrollY'] as const;

export const hasMoved = (before: PdfViewState | undefined, now: PdfViewState) =>
  MOVES.some((field) => before?.[field] !== now[field]);

/** Whether the view differs from the one before. A selection always counts as new. */
export const isNewView = (before: PdfViewState | undefined, now: PdfViewState) =>
  now.selection !== null || before?.selection !== null || hasMoved(before, now);

export function readPlayback(data: unknown): VideoPlaybackState | undefined {
  const { state, timestamp } = fieldsOf(data);
  if (state !== 'play' && state !== 'pause') return undefined;
  return { state, timestamp: Math.max(numberOf(timestamp), 0.001) };
}

/**
 * Whether the playback has changed. A running video reports its position about four times a second, which is no change.
 */
export const isNewPlayback = (before: VideoPlaybackState, now: VideoPlaybackState) =>
  before.state !== now.state ||
  Math.abs(before.timestamp - now.timestamp) > (now.state === 'play' ? 0.5 : 0.01);
