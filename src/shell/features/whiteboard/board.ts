import type { BoardStep, WhiteboardShape } from '../../../protocol/whiteboard.ts';

type Shapes = readonly WhiteboardShape[];

/** What is drawn. Members agree because the steps of all of them pass through `applyStep`. */
export interface Board {
  shapes: Shapes;
  /** The last undone stands last. */
  undone: Shapes;
  /** What the last step cleared away. */
  cleared: Shapes;
  isSaved: boolean;
  /** Something was drawn since it was opened or saved: closing offers to save. */
  hasNewShapes: boolean;
}

export const EMPTY_BOARD: Board = {
  shapes: [],
  undone: [],
  cleared: [],
  isSaved: false,
  hasNewShapes: false,
};

function changeOf({ shapes, undone, cleared }: Board, step: BoardStep): Partial<Board> {
  switch (step.message) {
    case 'DRAW':
      return { shapes: [...shapes, step.shape], undone: [], cleared: [], hasNewShapes: true };
    case 'CLEAR':
      return { shapes: [], undone: [], cleared: shapes };
    case 'UNDO':
      if (cleared.length > 0) return { shapes: cleared, cleared: [] };
      return { shapes: shapes.slice(0, -1), undone: [...undone, ...shapes.slice(-1)] };
    case 'REDO':
      return { shapes: [...shapes, ...undone.slice(-1)], undone: undone.slice(0, -1) };
  }
}

export const applyStep = (board: Board, step: BoardStep): Board => ({
  ...board,
  ...changeOf(board, step),
  isSaved: false,
});

export const asSaved = (board: Board): Board => ({ ...board, isSaved: true, hasNewShapes: false });

/** What enables the commands. */
export const flagsOf = ({ shapes, undone, cleared, isSaved }: Board) => ({
  whiteboardChanged: !isSaved,
  lastUndoReached: shapes.length === 0 && cleared.length === 0,
  somethingWasUndone: undone.length > 0,
  whiteBoardCleared: shapes.length === 0,
});
