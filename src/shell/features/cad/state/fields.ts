/*
 * Turns unknown data into typed values by combining small readers. Simple ones check a single
 * value, while `list`, `or` and `record` build larger ones from them, up to `stateFields` and
 * `wholeState` for a complete viewer state. A refusal deep inside throws through the outer
 * readers, so a caller gets a whole value or none. Undo entries and the multi-mesh flags are
 * gentler: what doesn't fit becomes null or false there.
 */
import type { Point } from '../../../../protocol/cadModels.ts';
import type {
  CadAnnotation,
  CadCamera,
  CadStateFields,
  CadTextSprite,
  CadUndoEntry,
  CadViewerState,
} from '../../../../protocol/cadViewer.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';

/** Takes what another member sent or a scene kept. Throws when it is not of its kind. */
export type Reader<Value> = (sent: unknown) => Value;

/**
 * Returns `never`, so it can stand as the last branch of a conditional without widening the
 * reader's type.
 */
function refuse(kind: string): never {
  throw new TypeError(`${kind} expected`);
}

export const text: Reader<string> = (sent) => (typeof sent === 'string' ? sent : refuse('A text'));
export const flag: Reader<boolean> = (sent) => (typeof sent === 'boolean' ? sent : refuse('A flag'));

/**
 * Both ends are included. NaN fails the comparisons and is refused, and so is Infinity under the
 * usual limit.
 */
export const between =
  (least: number, most = Number.MAX_SAFE_INTEGER): Reader<number> =>
  (sent) =>
    typeof sent === 'number' && sent >= least && sent <= most ? sent : refuse('A number');

export const number = between(-Number.MAX_SAFE_INTEGER);

/** A slider's value may come as its text; an empty one is 0. */
export const slider =
  (most?: number): Reader<number> =>
  (sent) =>
    between(0, most)(typeof sent === 'string' ? Number(sent) : sent);

/**
 * One bad item refuses the whole list.
 */
export const list =
  <Item>(read: Reader<Item>): Reader<Item[]> =>
  (sent) =>
    Array.isArray(sent) ? sent.map((item) => read(item)) : refuse('A list');

/**
 * Only an absent or null value gets the fallback; one of the wrong kind still throws. The fallback
 * is handed out uncopied, so an object such as `ORIGIN` is shared between results and must not be
 * changed in place.
 */
export const or =
  <Value, const Fallback>(read: Reader<Value>, fallback: Fallback): Reader<Value | Fallback> =>
  (sent) =>
    sent === undefined || sent === null ? fallback : read(sent);

/** Keeps the named fields only. */
export const record =
  <Fields>(readers: { [Name in keyof Fields]: Reader<Fields[Name]> }): Reader<Fields> =>
  (sent) => {
    const given = fieldsOf(sent);
    // Goes through the readers, not the sent fields. An absent field reaches its reader as
    // undefined, which lets `or` fill it in and `text` refuse it.
    const entries = Object.entries<Reader<unknown>>(readers).map(([name, read]) => [name, read(given[name])]);
    return Object.fromEntries(entries);
  };

export const numbers = list(number);
export const point = record<Point>({ x: number, y: number, z: number });
export const camera = record<CadCamera>({ cameraPos: point, targetPos: point });

/**
 * Whole numbers from 0 to 4, the range in which `turned` keeps its count; 1.5 is refused.
 */
const turns: Reader<number> = (sent) => (Number.isInteger(sent) ? between(0, 4)(sent) : refuse('A turn'));
export const quarterTurns = record<Point>({ x: turns, y: turns, z: turns });

const ORIGIN = { x: 0, y: 0, z: 0 };

/** Some clients fill in width, offset, author and points only when the stroke ends. */
const stroke = record<CadAnnotation>({
  // A sent id is dropped, since ids count within one viewer's state.
  id: () => 0,
  parentMeshId: number,
  parentPos: or(point, null),
  color: text,
  width: or(between(0), 0),
  camVector: or(point, ORIGIN),
  userId: or(text, ''),
  geometry: (sent) => list(point)(sent ?? []),
  rotation: or(quarterTurns, null),
  startAnnotation: or(flag, false),
  visible: or(flag, true),
});

const label = record<CadTextSprite>({
  id: () => 0,
  parentMeshId: number,
  color: or(text, null),
  text,
  camPos: point,
  originPos: point,
  userId: or(text, ''),
  scale: point,
  rotation: or(quarterTurns, ORIGIN),
  startSprite: or(flag, false),
  visible: or(flag, true),
  spriteUUID: text,
  offset: or(point, null),
});

/**
 * Text entries need a string as key, the other two kinds a number: a text entry with key 5 gives
 * null. Null keeps the entry's place in its step.
 */
function undoEntry(sent: unknown): CadUndoEntry | null {
  const { type, number: key } = fieldsOf(sent);
  if (type === 'text' && typeof key === 'string') return { number: key, type };
  return (type === 'mesh' || type === 'annotation') && typeof key === 'number' ? { number: key, type } : null;
}

const isTrue = (sent: unknown) => sent === true;

export const stateFields = record<CadStateFields>({
  removedMultiMeshes: list(isTrue),
  removedMeshes: numbers,
  selectedMultiMeshes: list(isTrue),
  selectedMeshes: numbers,
  explosionVariables: record({
    explosionSlideMax: slider(),
    explosionVals: list(slider()),
    explosionObjs: list(or(number, null)),
    lastExplosion: or(number, -1),
    explosionSlider: or(slider(), 0),
  }),
  opacityVariables: record({
    opacitySlider: or(slider(1), 0),
    opacityCustomObjs: numbers,
    lastOpacity: or(number, -1),
  }),
  // Labelled as a `camera` command. The spread can't overwrite that, as `camera` keeps only its
  // two positions.
  camTar: (sent) => ({ command: 'camera', ...camera(sent) }),
  visibleAnnotations: list(stroke),
  visibleTexts: list(label),
  rotationState: quarterTurns,
  undoRedoChain: list(list(undoEntry)),
  // A pointer of 2.7 becomes 2 and a negative one is refused. It is not compared with the length
  // of the chain here.
  undoRedoPointer: (sent) => Math.trunc(between(0)(sent)),
});

/**
 * An unknown or absent command counts as `getSceneState`, so `getSenderState` treats it as a live
 * state.
 */
export const wholeState: Reader<CadViewerState> = (sent) => ({
  ...stateFields(sent),
  command: fieldsOf(sent).command === 'getStartParams' ? 'getStartParams' : 'getSceneState',
});
