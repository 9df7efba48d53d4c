import type { WhiteboardShape, ZoomSync } from '../../../protocol/whiteboard.ts';
import type { State } from '../../../shared/state.ts';
import type { Agreement } from './agreement.ts';
import type { Board } from './board.ts';

/** How a board is opened, and again after a lost line. */
export interface Opening {
  /** The same at every member, whatever their way to the picture. */
  name: string;
  /** Of the picture; it may be a data address. */
  address: string;
  /** What an invitation to it says. The conference opens some boards by itself, and others nobody is invited to. */
  invitation?: string;
  isListed?: boolean;
  isSpectator?: boolean;
  /** Opens above other dialogs. */
  multiple?: boolean;
}

/** One board, from its start to its end. What is done here also goes to the other members. */
export interface Session extends Opening {
  /** Empty outside a call. */
  callID: string;
  picture: Promise<HTMLImageElement>;
  isShown: boolean;
  /** The own camera was off for it when the line was lost. */
  hadMuted?: boolean;
  life: AbortController;
  board: State<Board>;
  agreement: State<Agreement>;
  receivedZoom: State<ZoomSync | undefined>;
  sendDrawing(shape: WhiteboardShape): void;
  undoDrawing(): void;
  redoDrawing(): void;
  clearWhiteboard(): void;
  syncZoom(sync: ZoomSync): void;
  closeWhiteboard(): void;
}
