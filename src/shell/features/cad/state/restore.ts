import type { CadAnnotation, CadStateFields, CadUndoEntry } from '../../../../protocol/cadViewer.ts';
import { ownMarks } from './marks.ts';
import { knownParts, type ModelFacts } from './modelFacts.ts';
import { editParts } from './parts.ts';
import { deselectAll } from './selection.ts';
import { entriesOf, flip, withStep } from './undo.ts';
import { INITIAL_STATE, type Explosion, type UndoEntry, type ViewerState } from './viewerState.ts';
import { onSliderOpacity, treeShowObjects } from './visibility.ts';

function restoreParts(saved: CadStateFields, model: ModelFacts) {
  const parts = editParts(INITIAL_STATE);
  const takeEach = (numbers: number[], marks: boolean[], take: (part: number) => void) => {
    for (const [index, part] of numbers.entries()) {
      if (!model.parts.has(part)) continue;
      take(part);
      parts.mark(part, marks.length === numbers.length && marks[index] === true);
    }
  };
  takeEach(saved.removedMeshes, saved.removedMultiMeshes, parts.hide);
  takeEach(saved.selectedMeshes, saved.selectedMultiMeshes, parts.select);

  const { opacitySlider, opacityCustomObjs } = saved.opacityVariables;
  const faded = editParts(onSliderOpacity(parts.done(), { value: opacitySlider }, model));
  for (const part of knownParts(model, opacityCustomObjs)) faded.fade(part, 1);
  return faded.done();
}

function restoreExplosion({ explosionVariables: saved }: CadStateFields, model: ModelFacts): Explosion {
  const max = Math.max(saved.explosionSlideMax, saved.explosionSlider);
  const focuses = saved.explosionVals.map((level, index) => {
    const part = saved.explosionObjs[index] ?? null;
    return { level, part: part !== null && model.parts.has(part) ? part : null };
  });
  return {
    value: saved.explosionSlider,
    max,
    ticks: [...new Set([0, ...saved.explosionVals.filter((level) => level < max), max])],
    focuses: focuses.length > 0 ? focuses : INITIAL_STATE.explosion.focuses,
  };
}

/** The state may have been captured in the middle of a stroke that has ended here since. */
const pointsOf = (stroke: CadAnnotation, { strokes }: ViewerState) =>
  stroke.geometry.length > 0
    ? stroke.geometry
    : (strokes.findLast(
        ({ userId, parentMeshId, camVector: { x, y, z } }) =>
          userId === stroke.userId &&
          parentMeshId === stroke.parentMeshId &&
          x === stroke.camVector.x &&
          y === stroke.camVector.y &&
          z === stroke.camVector.z,
      )?.geometry ?? []);

function restoreMarks(before: ViewerState, saved: CadStateFields, model: ModelFacts) {
  let { nextId } = before;
  const isOnModel = ({ parentMeshId }: { parentMeshId: number }) => model.parts.has(parentMeshId);
  const numbered = saved.visibleAnnotations.map((stroke) =>
    isOnModel(stroke) ? { ...stroke, id: nextId++, geometry: pointsOf(stroke, before) } : undefined,
  );
  const strokes = numbered.filter((stroke) => stroke !== undefined);
  const labels = saved.visibleTexts
    .filter((label) => label.text && isOnModel(label))
    .map((label) => ({ ...label, id: nextId++ }));
  const labelIds = new Map(labels.map(({ spriteUUID, id }) => [spriteUUID, id]));

  function idOf(entry: CadUndoEntry) {
    if (entry.type === 'text') return labelIds.get(entry.number);
    if (entry.type === 'annotation') return numbered[entry.number]?.id;
    return model.parts.has(entry.number) ? entry.number : undefined;
  }
  function found(entry: CadUndoEntry | null): UndoEntry[] {
    const id = entry ? idOf(entry) : undefined;
    return entry && id !== undefined ? [{ type: entry.type, id }] : [];
  }

  return {
    strokes,
    strokesInProgress: new Map(
      strokes.filter(({ geometry }) => geometry.length === 0).map(({ userId, id }) => [userId, id]),
    ),
    labels,
    nextId,
    undoRedoChain: saved.undoRedoChain.map((step) => step.flatMap(found)),
    undoRedoPointer: Math.min(saved.undoRedoPointer, saved.undoRedoChain.length),
  };
}

/** Replaces all that the viewer shows, every stroke and label too. */
export const applyState = (state: ViewerState, saved: CadStateFields, model: ModelFacts): ViewerState => ({
  ...restoreParts(saved, model),
  ...restoreMarks(state, saved, model),
  explosion: restoreExplosion(saved, model),
  rotationState: saved.rotationState,
  resetTarget: state.resetTarget,
  restorations: state.restorations + 1,
});

/** The same for the scene that the viewer starts from: "reset all" returns to it, and nothing can be undone. */
export const applyStartState = (
  state: ViewerState,
  saved: CadStateFields,
  model: ModelFacts,
): ViewerState => ({
  ...applyState(state, saved, model),
  resetTarget: saved,
  undoRedoChain: [],
  undoRedoPointer: 0,
});

/** What stays while the model is loaded anew. */
export const emptied = ({ nextId, resetTarget, restorations }: ViewerState): ViewerState => ({
  ...INITIAL_STATE,
  nextId,
  resetTarget,
  restorations,
});

/** The model stays turned, and the history stays. */
function bareModel(state: ViewerState, model: ModelFacts): ViewerState {
  const shown = deselectAll(treeShowObjects(state, { meshNumbers: [...state.hidden] }, model));
  const { undoRedoChain, undoRedoPointer } = state;
  const { explosion } = INITIAL_STATE;
  return { ...onSliderOpacity(shown, { value: 1 }, model), explosion, undoRedoChain, undoRedoPointer };
}

/** Beside the scene's own strokes and labels, those stay that the next undo brings back. */
function startScene(state: ViewerState, scene: CadStateFields, kept: UndoEntry[], model: ModelFacts) {
  const start = applyStartState(state, scene, model);
  const ids = new Set(kept.map(({ id }) => id));
  return {
    ...start,
    strokes: [...start.strokes, ...state.strokes.filter(({ id }) => ids.has(id))],
    labels: [...start.labels, ...state.labels.filter(({ id }) => ids.has(id))],
  };
}

export function resetAll(state: ViewerState, model: ModelFacts) {
  const marks = ownMarks(state);
  const unmarked = flip(state, marks);
  const { resetTarget } = state;
  const reset = resetTarget ? startScene(unmarked, resetTarget, marks, model) : bareModel(unmarked, model);
  const stillHidden = new Set(reset.hidden);
  const shown = state.hidden.filter((part) => !stillHidden.has(part)).toReversed();
  return withStep(reset, [...marks, ...entriesOf('mesh', shown)]);
}
