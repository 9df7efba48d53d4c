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
  [Name in Form]: { formName: Name } & ShapeFields[Name];
}[Form];

export type Point = Record<'x' | 'y', number>;

/** In pixels of the board, whose longer side has 1280 at every member. */
export interface ZoomSync {
  /** The offset from the board's centre about which it is zoomed now. */
  zoomIn: Point;
  /** From 1 to 8. */
  zoomed: number;
  /** The sender's pointer. */
  coords: Point;
  /** The offset from which the next drag starts. */
  movedTo: Point;
  zoomsteps: number;
}

export type BoardStep = { message: 'CLEAR' | 'UNDO' | 'REDO' } | { message: 'DRAW'; shape: WhiteboardShape };

/** The body of a MESSAGE of the module "whiteboard". That of its INVITE is `{ data }`, the picture's address. */
export type WhiteboardMessage =
  | BoardStep
  | { message: 'ZOOM'; syncObj: ZoomSync }
  | { message: 'READY' | 'BYE' | 'RELOAD' };
