import type { Point } from '../../../../protocol/cadModels.ts';
import type { CadAnnotation, CadStateFields, CadTextSprite } from '../../../../protocol/cadViewer.ts';

/** The part that the explosion leaves where it is, from this level on. Null stands for the whole model. */
export interface ExplosionFocus {
  level: number;
  part: number | null;
}

export interface Explosion {
  /** The slider. */
  value: number;
  max: number;
  ticks: readonly number[];
  /** Ascending by level. */
  focuses: readonly ExplosionFocus[];
}

/** A part by its number; a stroke or a label by its `id`. */
export interface UndoEntry {
  type: 'mesh' | 'annotation' | 'text';
  id: number;
}

/** What all members of a viewer see alike. A command replaces only the fields and records that it changes. */
export interface ViewerState {
  /** The hidden parts, in the order of hiding. */
  hidden: readonly number[];
  /** The selected parts, in the order of selection. */
  selected: readonly number[];
  /** Parts that were taken with others: the tools for one part pass them by. */
  multiSelected: ReadonlySet<number>;
  /** The slider. */
  opacity: number;
  /** The share of its full opacity that a part has. One that isn't listed looks as it was loaded. */
  opacities: ReadonlyMap<number, number>;
  explosion: Explosion;
  /** Quarter turns about each axis, from 0 to 4. */
  rotationState: Point;
  strokes: readonly CadAnnotation[];
  /** The id of the stroke that a member is drawing, by that member's id. */
  strokesInProgress: ReadonlyMap<string, number>;
  labels: readonly CadTextSprite[];
  /** How far the model was exploded when a label was made, by `spriteUUID`. A restored label has none. */
  labelExplosions: ReadonlyMap<string, Explosion>;
  /** The id of the next stroke or label. None is ever used twice. */
  nextId: number;
  /** A step lists what one action has hidden or shown. */
  undoRedoChain: readonly (readonly UndoEntry[])[];
  /** How many steps are in effect. */
  undoRedoPointer: number;
  /** The scene that the viewer started from, to which "reset all" returns. */
  resetTarget?: CadStateFields;
  /** Grows whenever a whole state is applied: the model then turns at once. */
  restorations: number;
}

export const INITIAL_STATE: ViewerState = {
  hidden: [],
  selected: [],
  multiSelected: new Set(),
  opacity: 1,
  opacities: new Map(),
  explosion: { value: 0, max: 10, ticks: [0, 10], focuses: [{ level: 0, part: null }] },
  rotationState: { x: 0, y: 0, z: 0 },
  strokes: [],
  strokesInProgress: new Map(),
  labels: [],
  labelExplosions: new Map(),
  nextId: 1,
  undoRedoChain: [],
  undoRedoPointer: 0,
  restorations: 0,
};

/** The part that the tools for one part mean; none stands for the whole model. */
export const currentPart = ({ selected }: ViewerState) => selected.at(-1);

export const opacityShare = ({ opacities }: ViewerState, part: number) => opacities.get(part) ?? 1;

/** A stroke or a label fades out with its part. It is hidden with its part, too. */
export const isMarkShown = (state: ViewerState, { visible, parentMeshId }: CadAnnotation | CadTextSprite) =>
  visible && opacityShare(state, parentMeshId) > 0;

/** The parts for a tool that takes one: that one, unless it was selected with others. */
export const alone = ({ multiSelected }: ViewerState, part: number | undefined) =>
  part === undefined || multiSelected.has(part) ? [] : [part];

/** Which of the screen's buttons have something to work on. */
export const existenceFlags = (state: ViewerState, partCount: number) => {
  const { hidden, selected } = state;
  return {
    selectedObjectsExists: selected.length > 0,
    lastSelectedExists: alone(state, currentPart(state)).length > 0,
    lastRemovedExists: alone(state, hidden.at(-1)).length > 0,
    removableObjectsExists: new Set([...hidden, ...selected]).size < partCount,
  };
};
