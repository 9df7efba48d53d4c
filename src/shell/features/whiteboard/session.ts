import type { LiveMedia } from '../../../protocol/conference.ts';
import type { Party } from '../../../protocol/connection.ts';
import type {
  BoardStep,
  WhiteboardMessage,
  WhiteboardShape,
  ZoomSync,
} from '../../../protocol/whiteboard.ts';
import { state, type State } from '../../../shared/state.ts';
import { drawingOf, propose, type Agreement } from './agreement.ts';
import { EMPTY_BOARD, lastStepOf, showing, type Board } from './board.ts';
import { loadPicture } from './pictures.ts';

/** The data with which a board is opened. */
export interface Opening {
  /** The name of the board, which is the same at every member, whatever their way to the picture. */
  name: string;
  /** The address of the picture. It may be a data address. */
  address: string;
  /** The host that has the picture, until the person agrees to load it from there. */
  elsewhere?: string;
  /** The member who opened the board. Unknown for boards that the conference lists. */
  openedBy?: Party;
  /** The picture as an invitation names it. Boards that the conference opens, and those for one person, have none. */
  invitation?: string;
  isSpectator?: boolean;
  /** The board opens above other dialogs. */
  multiple?: boolean;
}

/** One board, from its start to its end. All that is drawn here is also sent to the other members. */
export interface Session extends Opening {
  /** Empty outside a call. */
  callID: string;
  picture: Promise<HTMLImageElement>;
  /** The picture, once it has loaded. */
  loaded?: HTMLImageElement;
  /** Loads the picture from `elsewhere`. */
  agreeToLoad(): void;
  /** Loads the picture again after a failure, which a bad line may have caused. */
  loadAgain(): void;
  isShown: boolean;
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

/** Whether this member can change nothing on the board: they joined it so, or their role in the call is a restricted one. */
export const onlyWatches = (
  { isSpectator, callID }: Pick<Session, 'isSpectator' | 'callID'>,
  { isRestricted }: Pick<LiveMedia, 'isRestricted'>,
): boolean => isSpectator === true || (callID !== '' && isRestricted === true);

/** Sends messages to the other members. */
export interface BoardLine {
  /** Sends a message in the server's order, again and again until it has arrived. Returns its id. */
  send(body: WhiteboardMessage & { board?: string }): string;
  /** Sends a message once, for something that is true only at this moment. */
  tell(body: WhiteboardMessage): void;
}

export function agree({ agreement, board }: Pick<Session, 'agreement' | 'board'>, next: Agreement) {
  agreement.set(next);
  board.set(showing(board.get(), drawingOf(next)));
}

export function createSession(
  opening: Opening & Pick<Session, 'callID' | 'closeWhiteboard'>,
  agreed: Agreement,
  { send, tell }: BoardLine,
): Session {
  const agreement = state(agreed);
  const board = state(showing(EMPTY_BOARD, drawingOf(agreed)));
  function take(step: BoardStep) {
    const id = send({ ...step, board: opening.name });
    agree({ board, agreement }, propose(agreement.get(), { id, step }));
  }
  let agreeToLoad = () => {};
  const isAgreed = opening.elsewhere && new Promise<void>((resolve) => (agreeToLoad = resolve));
  async function load() {
    const picture = await loadPicture(opening.address);
    session.loaded = picture;
    return picture;
  }
  const session: Session = {
    ...opening,
    board,
    agreement,
    picture: isAgreed ? isAgreed.then(load) : load(),
    agreeToLoad() {
      session.elsewhere = undefined;
      agreeToLoad();
    },
    loadAgain: () => void (session.picture = load()),
    isShown: false,
    life: new AbortController(),
    receivedZoom: state<ZoomSync | undefined>(undefined),
    sendDrawing: (shape) => take({ message: 'DRAW', shape }),
    undoDrawing: () => take({ message: 'UNDO', of: lastStepOf(board.get()) }),
    redoDrawing: () => take({ message: 'REDO' }),
    clearWhiteboard: () => take({ message: 'CLEAR', of: board.get().shapes.at(-1)?.id }),
    syncZoom: (syncObj) => tell({ message: 'ZOOM', syncObj }),
  };
  return session;
}
