/** Positions are percent of the board's width and height; sizes without an axis are percent of its longer side. */
interface Placed {
  percentX: number;
  percentY: number;
}

interface Stroked {
  color: string;
  percentLineWidth: number;
}

export interface ShapeFields {
  circle: Placed & Stroked & { percentRadius: number };
  curve: Stroked & { percentCurveCoordinates: [x: number, y: number][] };
  /** Placed by its centre, with half its width and height; negative when dragged to the left or upwards. */
  rect: Placed &
    Stroked & { percentLenghtX: number; percentLenghtY: number; percentToX?: number; percentToY?: number };
  arrow: Placed &
    Stroked & { destinationPercentX: number; destinationPercentY: number; headlengthPercent: number };
  text: Placed & { text: string; percentFontSize: number; color: string };
}

export type FormName = keyof ShapeFields;

export type WhiteboardShape<Form extends FormName = FormName> = {
  /** The `id` is that of the message that brought it; from older clients it has none. */
  [Name in Form]: { formName: Name; id?: string } & ShapeFields[Name];
}[Form];

export type Point = Record<'x' | 'y', number>;

/** In pixels of the board, whose longer side has 1280 at every member. */
export interface ZoomSync {
  /** The offset from the board's centre about which it is zoomed now. */
  zoomIn: Point;
  /** The zoom, from 1 to 8. */
  zoomed: number;
  /** The sender's pointer. */
  coords: Point;
  /** The offset from which the next drag starts. */
  movedTo: Point;
  zoomsteps: number;
}

/**
 * An UNDO takes away the last shape, or brings back what was cleared. `of` says what its sender saw as the last step: what
 * others have drawn since stays.
 */
export type BoardStep =
  | { message: 'REDO' }
  | { message: 'CLEAR' | 'UNDO'; of?: string }
  | { message: 'DRAW'; shape: WhiteboardShape };

/** All that is drawn on a board, and what undo and redo bring back. */
export interface Drawing {
  shapes: readonly WhiteboardShape[];
  /** The last undone stands last. */
  undone: readonly WhiteboardShape[];
  /** What the last step cleared away. */
  cleared: readonly WhiteboardShape[];
}

/** How a drawing came about. */
export interface Progress {
  steps: number;
  /** Differs where other steps led to it, or in another order. */
  trace: number;
}

/** What a member has of the board when they ask for the rest; without a board they ask which one is open. */
export interface BoardQuestion extends Progress {
  board?: string;
}

/** Answers the question with the id `at`, with the drawing as it was when the server passed that on. */
export interface WholeBoard extends Drawing, Progress {
  at: string;
  board: string;
  /** The way to the picture, as an invitation names it. Some boards are opened by the conference only. */
  data?: string;
}

/**
 * The body of a MESSAGE of the module "whiteboard". That of its INVITE is `{ data, instead }`: the picture's address,
 * and what the sender saw open, which older clients don't say. Clients that count on the server's order add which
 * `board` is meant; older clients don't, and ignore questions and answers.
 */
export type WhiteboardMessage =
  | BoardStep
  | { message: 'ZOOM'; syncObj: ZoomSync }
  | { message: 'READY' | 'BYE' | 'RELOAD' }
  | ({ message: 'RELOAD' } & BoardQuestion)
  | ({ message: 'BOARD' } & WholeBoard);
