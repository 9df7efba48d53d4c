import type {
  BoardQuestion,
  BoardStep,
  FormName,
  ShapeFields,
  WhiteboardShape,
  WholeBoard,
  ZoomSync,
} from '../../../protocol/whiteboard.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

export const LONGEST_TEXT = 49;

const placed = { color: '#ffffff', percentX: 0, percentY: 0 };
const stroked = { ...placed, percentLineWidth: 0 };

/** The values of the fields that a sender has left out. */
export const DEFAULTS: ShapeFields = {
  circle: { ...stroked, percentRadius: 0 },
  curve: { color: '#ffffff', percentLineWidth: 0, percentCurveCoordinates: [] },
  rect: { ...stroked, percentLenghtX: 0, percentLenghtY: 0 },
  arrow: { ...stroked, destinationPercentX: 0, destinationPercentY: 0, headlengthPercent: 5 },
  text: { ...placed, text: ' ', percentFontSize: 0 },
};

const isFormName = (name: unknown): name is FormName =>
  typeof name === 'string' && Object.hasOwn(DEFAULTS, name);
const isPair = (pair: unknown) => Array.isArray(pair) && pair.length === 2 && pair.every(Number.isFinite);

function isLike(usual: unknown, value: unknown): boolean {
  if (Array.isArray(usual)) return Array.isArray(value) && value.every(isPair);
  if (typeof usual === 'string') return typeof value === 'string' && value.length <= LONGEST_TEXT;
  return Number.isFinite(value);
}

function isShape(shape: object): shape is WhiteboardShape {
  const fields = fieldsOf(shape);
  const { formName, percentRadius } = fields;
  if (!isFormName(formName) || Number(percentRadius) < 0) return false;
  return Object.entries(DEFAULTS[formName]).every(([name, usual]) => isLike(usual, fields[name]));
}

function isZoomSync(sync: unknown): sync is ZoomSync {
  const { zoomIn, coords, movedTo, zoomed, zoomsteps } = fieldsOf(sync);
  const arePoints = [zoomIn, coords, movedTo].map(fieldsOf).every(({ x, y }) => isPair([x, y]));
  return arePoints && Number.isFinite(zoomsteps) && typeof zoomed === 'number' && zoomed >= 1 && zoomed <= 8;
}

type ActingMessage =
  | BoardStep
  | { message: 'BYE' }
  | { message: 'ZOOM'; syncObj: ZoomSync }
  | ({ message: 'RELOAD' } & BoardQuestion)
  | ({ message: 'BOARD' } & WholeBoard);

/** The ids of the message and of its board. Older clients send neither. */
interface Origin {
  messageID?: string;
  board?: string;
}

const textIn = (value: unknown) => (typeof value === 'string' ? value : undefined);
const countIn = (value: unknown) => (Number.isSafeInteger(value) ? Number(value) : 0);
const progressIn = ({ steps, trace }: Record<string, unknown>) => ({
  steps: countIn(steps),
  trace: countIn(trace),
});

function readShape(sent: unknown): WhiteboardShape | undefined {
  const fields = fieldsOf(sent);
  if (!isFormName(fields.formName)) return undefined;
  const shape = { ...DEFAULTS[fields.formName], ...fields };
  return isShape(shape) ? shape : undefined;
}

const readShapes = (sent: unknown) =>
  Array.isArray(sent) ? sent.flatMap((shape) => readShape(shape) ?? []) : [];

function readAction(fields: Record<string, unknown>): ActingMessage | undefined {
  const { message, syncObj } = fields;
  const [at, board] = [textIn(fields.at), textIn(fields.board)];
  switch (message) {
    case 'BYE':
    case 'REDO':
      return { message };
    case 'CLEAR':
    case 'UNDO':
      return { message, of: textIn(fields.of) };
    case 'ZOOM':
      return isZoomSync(syncObj) ? { message, syncObj } : undefined;
    case 'DRAW': {
      const shape = readShape(fields.shape);
      return shape && { message, shape };
    }
    case 'RELOAD':
      // Without an id the message only says that somebody is back.
      return fields.messageID ? { message, ...progressIn(fields) } : undefined;
    case 'BOARD': {
      const [shapes, undone, cleared] = [fields.shapes, fields.undone, fields.cleared].map(readShapes);
      if (at === undefined || board === undefined || !shapes || !undone || !cleared) return undefined;
      const drawing = { ...progressIn(fields), shapes, undone, cleared };
      return { message, at, board, data: textIn(fields.data), ...drawing };
    }
    default:
      return undefined;
  }
}

/** Reads another member's message. Undefined when it is invalid or asks for nothing. */
export function readMessage(body: unknown): (ActingMessage & Origin) | undefined {
  const fields = fieldsOf(body);
  const action = readAction(fields);
  return action && { messageID: textIn(fields.messageID), board: textIn(fields.board), ...action };
}
