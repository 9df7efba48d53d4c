import type { CadCommands } from '../../../../protocol/cadViewer.ts';
import { editParts } from './parts.ts';
import type { UndoEntry, ViewerState } from './viewerState.ts';

export const entriesOf = (type: UndoEntry['type'], ids: readonly number[]) =>
  [...new Set(ids)].map((id) => ({ type, id }));

/** What could have been redone is gone. An action that changed nothing is no step. */
export const withStep = (state: ViewerState, step: readonly UndoEntry[]): ViewerState =>
  step.length === 0
    ? state
    : {
        ...state,
        undoRedoChain: [...state.undoRedoChain.slice(0, state.undoRedoPointer), step],
        undoRedoPointer: state.undoRedoPointer + 1,
      };

/** Shows what is hidden of a step, and hides what is shown. */
export function flip(state: ViewerState, step: readonly UndoEntry[]): ViewerState {
  const parts = editParts(state);
  const marks = new Set<number>();
  for (const { type, id } of step.toReversed()) {
    if (type !== 'mesh') marks.add(id);
    else if (parts.isHidden(id)) parts.show(id);
    else parts.hide(id);
  }
  const flipped = <Mark extends { id: number; visible: boolean }>(mark: Mark) =>
    marks.has(mark.id) ? { ...mark, visible: !mark.visible } : mark;
  return { ...parts.done(), strokes: state.strokes.map(flipped), labels: state.labels.map(flipped) };
}

/** A step may be empty when its objects are gone: it is passed. */
export function undoRedo(state: ViewerState, { undo }: CadCommands['undoRedo']): ViewerState {
  const { undoRedoChain: chain, undoRedoPointer: pointer } = state;
  const index = undo
    ? chain.findLastIndex((step, at) => at < pointer && step.length > 0)
    : chain.findIndex((step, at) => at >= pointer && step.length > 0);
  const step = chain[index];
  if (!step) return { ...state, undoRedoPointer: undo ? 0 : chain.length };
  return { ...flip(state, step), undoRedoPointer: undo ? index : index + 1 };
}
