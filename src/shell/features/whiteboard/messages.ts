import type {
  BoardStep,
  FormName,
  ShapeFields,
  WhiteboardShape,
  ZoomSync,
} from '../../../protocol/whiteboard.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

export const LONGEST_TEXT = 49;

const placed = { color: '#ffffff', percentX: 0, percentY: 0 };
const stroked = { ...placed, percentLineWidth: 0 };

/** What a shape has where its sender left a field out. */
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

type ActingMessage = BoardStep | { message: 'BYE' } | { message: 'ZOOM'; syncObj: ZoomSync };

/** What another member sent, if it is sound and asks for anything. */
export function readMessage(body: unknown): ActingMessage | undefined {
  const { message, shape: sent, syncObj } = fieldsOf(body);
  if (message === 'BYE' || message === 'CLEAR' || message === 'UNDO' || message === 'REDO')
    return { message };
  if (message === 'ZOOM' && isZoomSync(syncObj)) return { message, syncObj };
  const fields = fieldsOf(sent);
  if (message !== 'DRAW' || !isFormName(fields.formName)) return undefined;
  const shape = { ...DEFAULTS[fields.formName], ...fields };
  return isShape(shape) ? { message, shape } : undefined;
}
