import type { Party } from '../../../protocol/connection.ts';
import type {
  BoardStep,
  WhiteboardMessage,
  WhiteboardShape,
  ZoomSync,
} from '../../../protocol/whiteboard.ts';
import { state, type State } from '../../../shared/state.ts';
import { drawingOf, propose, type Agreement } from './agreement.ts';
import { lastStepOf, showing, type Board } from './board.ts';
import { loadPicture } from './pictures.ts';

/** How a board is opened, and again after a lost line. */
export interface Opening {
  /** The same at every member, whatever their way to the picture. */
  name: string;
  /** Of the picture; it may be a data address. */
  address: string;
  /** The host that has the picture, until the person agrees to load it from there. */
  elsewhere?: string;
  /** Not known of those that the conference lists. */
  openedBy?: Party;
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
  /** The same, once it is here. */
  loaded?: HTMLImageElement;
  /** Loads it from `elsewhere`. */
  agreeToLoad(): void;
  /** After a failure: a bad line may bring it this time. */
  loadAgain(): void;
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
  /** The others need not save the board, too. */
  tellSaved(shapes: readonly WhiteboardShape[]): void;
  closeWhiteboard(): void;
}

/** What is drawn on a board, and on what; both outlast the lost line that closes the session. */
type Drawn = Pick<Session, 'board' | 'agreement' | 'loaded'>;

/** How a member reaches the others. */
export interface BoardLine {
  /** In the server's order, and until it has arrived. Answers the message's id. */
  send(body: WhiteboardMessage & { board?: string }): string;
  /** Once, as long as it is true. */
  tell(body: WhiteboardMessage): void;
}

export function agree({ agreement, board }: Drawn, next: Agreement) {
  agreement.set(next);
  board.set(showing(board.get(), drawingOf(next)));
}

export function createSession(
  opening: Opening & Pick<Session, 'callID' | 'closeWhiteboard'>,
  { board, agreement, loaded }: Drawn,
  { send, tell }: BoardLine,
): Session {
  function take(step: BoardStep) {
    const id = send({ ...step, board: opening.name });
    agree({ board, agreement }, propose(agreement.get(), { id, step }));
    if (step.message === 'DRAW') board.set({ ...board.get(), hasDrawn: true });
  }
  agree({ board, agreement }, agreement.get());
  let agreeToLoad = () => {};
  const isAgreed = opening.elsewhere && new Promise<void>((resolve) => (agreeToLoad = resolve));
  async function load() {
    // A bad line may not bring it a second time.
    const picture = await (loaded ?? loadPicture(opening.address));
    session.loaded = picture;
    return picture;
  }
  const session: Session = {
    ...opening,
    board,
    agreement,
    picture: isAgreed ? isAgreed.then(load) : load(),
    loaded,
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
    tellSaved: (shapes) =>
      tell({ message: 'SAVED', board: opening.name, shapes: shapes.flatMap(({ id }) => id ?? []) }),
  };
  return session;
}
