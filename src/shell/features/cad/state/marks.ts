/*
 * Adds, completes, moves and hides the strokes and labels drawn on parts, each time returning a
 * new state. A stroke takes two commands: `startParticle` enters it without points, and `particle`
 * finds it through `strokesInProgress` by its author and fills them in. A label is complete at
 * once and is later found by its `spriteUUID`. Both draw their ids from the same `nextId`, and new
 * marks are recorded as steps for undo.
 */
import type { CadAnnotation, CadCommands, CadTextSprite } from '../../../../protocol/cadViewer.ts';
import type { ModelFacts } from './modelFacts.ts';
import { entriesOf, flip, withStep } from './undo.ts';
import type { ViewerState } from './viewerState.ts';

/** In characters. What others send beyond it is not shown. */
export const LONGEST_LABEL = 2000;

/**
 * Copies the map first, because earlier states may still hold the old one.
 */
function withoutStrokeOf(state: ViewerState, userId: string) {
  const strokesInProgress = new Map(state.strokesInProgress);
  strokesInProgress.delete(userId);
  return { ...state, strokesInProgress };
}

export function startParticle(state: ViewerState, start: CadCommands['startParticle'], model: ModelFacts) {
  const { userId, objectMeshNumber, color, startAnnotation, visible } = start;
  // Its points must not end up in the author's stroke before it.
  if (!model.parts.has(objectMeshNumber)) return withoutStrokeOf(state, userId);
  const stroke: CadAnnotation = {
    id: state.nextId,
    parentMeshId: objectMeshNumber,
    parentPos: start.objectPosition,
    color,
    width: start.lineWidth,
    camVector: start.camVec,
    userId,
    geometry: [],
    rotation: start.rotationState,
    startAnnotation,
    visible,
  };
  // Marks of the start scene add no entries to the step. If the author already had a stroke in
  // progress, the map now points to the new one.
  return withStep(
    {
      ...state,
      strokes: [...state.strokes, stroke],
      strokesInProgress: new Map(state.strokesInProgress).set(userId, stroke.id),
      nextId: stroke.id + 1,
    },
    startAnnotation ? [] : entriesOf('annotation', [stroke.id]),
  );
}

/**
 * The points replace the stroke's geometry as a whole. The author's entry is then removed, so a
 * second `particle` without a new start finds no id and leaves the strokes as they are.
 */
export function particle(state: ViewerState, { userId, geometry }: CadCommands['particle']): ViewerState {
  const id = state.strokesInProgress.get(userId);
  const strokes = state.strokes.map((stroke) => (stroke.id === id ? { ...stroke, geometry } : stroke));
  return { ...withoutStrokeOf(state, userId), strokes };
}

export function createText(state: ViewerState, fields: CadCommands['createText'], model: ModelFacts) {
  const { text, objectMeshNumber, scale, spriteUUID } = fields;
  const isKnown = state.labels.some((label) => label.spriteUUID === spriteUUID);
  // An empty text, an unknown part or a `spriteUUID` already present leaves the state untouched,
  // so a repeated command adds no second label.
  if (!text || !model.parts.has(objectMeshNumber) || isKnown) return state;
  const label: CadTextSprite = {
    id: state.nextId,
    parentMeshId: objectMeshNumber,
    color: fields.color,
    text,
    originPos: fields.objectPosition,
    userId: fields.userId,
    ...(scale ? { camPos: fields.cameraPosition, scale } : model.placeCard(fields)),
    rotation: fields.rotationState ?? state.rotationState,
    startSprite: fields.startSprite,
    visible: fields.visible,
    spriteUUID,
    offset: fields.offset,
  };
  const labels = [...state.labels, label];
  // Keeps the explosion as it was when the label was made; later moves of the slider put a new
  // object into the state and leave this one alone.
  const labelExplosions = new Map(state.labelExplosions).set(spriteUUID, state.explosion);
  return withStep({ ...state, labels, labelExplosions, nextId: label.id + 1 }, entriesOf('text', [label.id]));
}

/**
 * The position comes in the label group's frame and is converted to the part's before it is
 * stored. No undo step is added, and an unknown id changes no label.
 */
export const moveText = (
  state: ViewerState,
  { spriteUUID, objectPosition }: CadCommands['moveText'],
  model: ModelFacts,
): ViewerState => ({
  ...state,
  labels: state.labels.map((label) =>
    label.spriteUUID === spriteUUID
      ? { ...label, camPos: model.fromLabelGroup(label, objectPosition, state) }
      : label,
  ),
});

/**
 * Ids 3, 5 and 8 come out as 8, 5, 3.
 */
const latestFirst = (marks: readonly { id: number }[]) => marks.map(({ id }) => id).toReversed();

/** The strokes and labels that show, but for those of the scene that the viewer started from. */
export const ownMarks = ({ strokes, labels }: ViewerState) => [
  ...entriesOf('annotation', latestFirst(strokes.filter((mark) => mark.visible && !mark.startAnnotation))),
  ...entriesOf('text', latestFirst(labels.filter((mark) => mark.visible && !mark.startSprite))),
];

/**
 * The step is gathered before the flip, since `ownMarks` picks by visibility. The same entries are
 * flipped and recorded.
 */
export function resetMarkings(state: ViewerState) {
  const step = ownMarks(state);
  return withStep(flip(state, step), step);
}
