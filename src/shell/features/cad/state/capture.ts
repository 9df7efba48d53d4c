import type { CadCamera, CadUndoEntry, CadViewerState } from '../../../../protocol/cadViewer.ts';
import type { ModelFacts } from './modelFacts.ts';
import { untouched } from './selection.ts';
import { opacityShare, type UndoEntry, type ViewerState } from './viewerState.ts';

/** Says in a captured state that the slider's value has not been applied yet. */
const NOT_APPLIED = -1;

interface Capturer {
  model: ModelFacts;
  camera: CadCamera;
  ownUserId: string;
}

function travellingChain({ strokes, labels, undoRedoChain }: ViewerState) {
  const marks = new Map<number, CadUndoEntry>([
    ...strokes.map(({ id }, number) => [id, { number, type: 'annotation' }] as const),
    ...labels.map(({ id, spriteUUID }) => [id, { number: spriteUUID, type: 'text' }] as const),
  ]);
  const travelling = ({ type, id }: UndoEntry) => (type === 'mesh' ? { number: id, type } : marks.get(id));
  return undoRedoChain.map((step) => step.map((entry) => travelling(entry) ?? null));
}

/** Captures the state for other members and for a reload: with what is undone, and with the history. */
export function captureLive(state: ViewerState, { model, camera, ownUserId }: Capturer): CadViewerState {
  const { hidden, selected, multiSelected, opacity, explosion } = state;
  // A stroke in progress keeps its author, whose points will follow.
  const inProgress = new Set(state.strokesInProgress.values());
  const signed = <Mark extends { id: number; visible: boolean }>(mark: Mark) =>
    mark.visible && !inProgress.has(mark.id) ? { ...mark, userId: ownUserId } : mark;

  return {
    removedMultiMeshes: hidden.map((part) => multiSelected.has(part)),
    removedMeshes: [...hidden],
    selectedMultiMeshes: selected.map((part) => multiSelected.has(part)),
    selectedMeshes: [...selected],
    explosionVariables: {
      explosionSlideMax: explosion.max,
      explosionVals: explosion.focuses.map(({ level }) => level),
      explosionObjs: explosion.focuses.map(({ part }) => part),
      lastExplosion: NOT_APPLIED,
      explosionSlider: explosion.value,
    },
    opacityVariables: {
      opacitySlider: opacity,
      opacityCustomObjs: untouched(state, model.parts.keys()).filter(
        (part) => opacityShare(state, part) !== opacity,
      ),
      lastOpacity: NOT_APPLIED,
    },
    camTar: { command: 'camera', ...camera },
    visibleAnnotations: state.strokes.map(signed),
    visibleTexts: state.labels.map(signed),
    rotationState: state.rotationState,
    command: 'getSceneState',
    undoRedoChain: travellingChain(state),
    undoRedoPointer: state.undoRedoPointer,
  };
}

/** Captures the state for a saved scene: only what shows, and no history. */
export function captureStart(state: ViewerState, capturer: Capturer): CadViewerState {
  const live = captureLive(state, capturer);
  return {
    ...live,
    visibleAnnotations: live.visibleAnnotations
      .filter(({ visible, geometry }) => visible && geometry.length > 0)
      .map((stroke) => ({ ...stroke, startAnnotation: true })),
    visibleTexts: live.visibleTexts
      .filter(({ visible }) => visible)
      .map((label) => ({ ...label, startSprite: true })),
    undoRedoChain: [],
    undoRedoPointer: 0,
  };
}

/** Hidden or faded out. */
export const unseenParts = (state: ViewerState, { parts }: ModelFacts) => [
  ...state.hidden,
  ...untouched(state, parts.keys()).filter((part) => opacityShare(state, part) === 0),
];

/** What a scene can do without. A part about which the others are exploded stays, or they would stand elsewhere. */
export function droppedParts(state: ViewerState, model: ModelFacts) {
  const { focuses, value } = state.explosion;
  const centres = new Set(focuses.filter(({ level }) => level < value).map(({ part }) => part));
  return unseenParts(state, model).filter((part) => !centres.has(part));
}
