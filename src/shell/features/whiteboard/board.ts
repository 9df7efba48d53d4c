import type { BoardStep, Drawing, WhiteboardShape } from '../../../protocol/whiteboard.ts';

type Shapes = readonly WhiteboardShape[];

/** The board as one member sees it. */
export interface Board extends Drawing {
  isSaved: boolean;
  /** Whether something was drawn since the board was opened or saved. */
  hasNewShapes: boolean;
}

export const NOTHING_DRAWN: Drawing = { shapes: [], undone: [], cleared: [] };
export const EMPTY_BOARD: Board = { ...NOTHING_DRAWN, isSaved: false, hasNewShapes: false };

const CLEARING = 'CLEAR';

/**
 * The step that an undo takes back. It is named, so that the undo takes back the same step when others have drawn
 * meanwhile.
 */
export const lastStepOf = ({ shapes, cleared }: Drawing) =>
  cleared.length > 0 ? CLEARING : shapes.at(-1)?.id;

/** Applies one step. All members have the same drawing because they apply the same steps in the same order. */
export function applyStep(drawing: Drawing, step: BoardStep): Drawing {
  const { shapes, undone, cleared } = drawing;
  switch (step.message) {
    case 'DRAW':
      return { shapes: [...shapes, step.shape], undone: [], cleared: [] };
    case 'CLEAR': {
      const { of } = step;
      if (of !== undefined && cleared.some(({ id }) => id === of)) return drawing;
      const seen = shapes.findLastIndex(({ id }) => id !== undefined && id === of) + 1 || shapes.length;
      return { shapes: shapes.slice(seen), undone: [], cleared: shapes.slice(0, seen) };
    }
    case 'UNDO': {
      const { of = lastStepOf(drawing) } = step;
      if (of === CLEARING) return { shapes: [...cleared, ...shapes], undone, cleared: [] };
      const place = of === undefined ? shapes.length - 1 : shapes.findLastIndex(({ id }) => id === of);
      const [taken] = shapes.slice(place);
      if (place < 0 || !taken) return drawing;
      return { shapes: shapes.toSpliced(place, 1), undone: [...undone, taken], cleared };
    }
    case 'REDO':
      return { shapes: [...shapes, ...undone.slice(-1)], undone: undone.slice(0, -1), cleared };
  }
}

export const areSame = (some: Shapes, others: Shapes) =>
  some.length === others.length && some.every((shape, place) => shape === others[place]);

/** The board with another drawing on it. */
export function showing(board: Board, { shapes, undone, cleared }: Drawing): Board {
  const known = new Set([...board.shapes, ...board.undone, ...board.cleared]);
  return {
    shapes,
    undone,
    cleared,
    isSaved: board.isSaved && areSame(board.shapes, shapes),
    hasNewShapes: board.hasNewShapes || shapes.some((shape) => !known.has(shape)),
  };
}

export const asSaved = (board: Board): Board => ({ ...board, isSaved: true, hasNewShapes: false });

/** The flags that enable the commands of the toolbar. */
export const flagsOf = ({ shapes, undone, cleared, isSaved }: Board) => ({
  whiteboardChanged: !isSaved,
  lastUndoReached: shapes.length === 0 && cleared.length === 0,
  somethingWasUndone: undone.length > 0,
  whiteBoardCleared: shapes.length === 0,
});
