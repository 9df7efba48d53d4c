import type { WhiteboardShape, ZoomSync } from '../../../protocol/whiteboard.ts';
import type { State } from '../../../shared/state.ts';
import type { Board } from './board.ts';

/** One board, from its start to its end. What is done here also goes to the other members. */
export interface Session {
  /** Of the picture; it may be a data address. */
  address: string;
  picture: Promise<HTMLImageElement>;
  isSpectator: boolean;
  isShown: boolean;
  life: AbortController;
  board: State<Board>;
  receivedZoom: State<ZoomSync | undefined>;
  sendDrawing(shape: WhiteboardShape): void;
  undoDrawing(): void;
  redoDrawing(): void;
  clearWhiteboard(): void;
  syncZoom(sync: ZoomSync): void;
  closeWhiteboard(): void;
}
