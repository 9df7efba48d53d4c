import type { FormName, ShapeFields, WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import type { Size } from '../../collaboration/zoom/zoomEngine.ts';

type Context = CanvasRenderingContext2D;

/** Converts percent into the pixels of a board of this size. */
export function rulerOf({ width, height }: Size) {
  const along = (side: number) => (percent: number) => Math.round((percent / 100) * side);
  return { px: along(width), py: along(height), size: along(Math.max(width, height)) };
}

const fontOf = (height: number) => `${height}px Arial`;

/** How many times wider than its size a text is. Chinese letters are twice as wide as Latin ones. */
export function textWidth(text: string): number {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) return 0;
  context.font = fontOf(100);
  return context.measureText(text).width / 100;
}

type Ruler = ReturnType<typeof rulerOf>;

const HEAD_ANGLE = Math.PI / 6;

const FORMS: { [Name in FormName]: (context: Context, shape: ShapeFields[Name], ruler: Ruler) => void } = {
  circle(context, { percentX, percentY, percentRadius }, { px, py, size }) {
    context.arc(px(percentX), py(percentY), size(percentRadius), 0, 2 * Math.PI);
  },

  rect(context, { percentX, percentY, percentLenghtX: halfX, percentLenghtY: halfY }, { px, py }) {
    context.rect(px(percentX - halfX), py(percentY - halfY), px(2 * halfX), py(2 * halfY));
  },

  arrow(context, shape, { px, py, size }) {
    const [tailX, tailY] = [px(shape.percentX), py(shape.percentY)];
    const [x, y] = [px(shape.destinationPercentX), py(shape.destinationPercentY)];
    const back = Math.atan2(tailY - y, tailX - x);
    const head = size(shape.headlengthPercent);
    context.lineCap = 'round';
    context.moveTo(tailX, tailY);
    context.lineTo(x, y);
    for (const angle of [back - HEAD_ANGLE, back + HEAD_ANGLE]) {
      context.moveTo(x, y);
      context.lineTo(x + head * Math.cos(angle), y + head * Math.sin(angle));
    }
  },

  curve(context, { percentCurveCoordinates }, { px, py }) {
    const [first, ...rest] = percentCurveCoordinates.map(([x, y]) => ({ x: px(x), y: py(y) }));
    if (!first) return;
    context.lineCap = context.lineJoin = 'round';
    // A line without any length would leave no dot.
    context.moveTo(first.x - 0.001, first.y - 0.001);
    let last = first;
    for (const next of rest) {
      context.quadraticCurveTo(last.x, last.y, (last.x + next.x) / 2, (last.y + next.y) / 2);
      last = next;
    }
  },

  text(context, { text, percentX, percentY, percentFontSize }, { px, py, size }) {
    const height = size(percentFontSize);
    context.font = fontOf(height);
    context.textAlign = 'center';
    // What is written at the picture's edge stays on it.
    const keep = (middle: number, length: number, side: number) =>
      Math.max(Math.min(middle, side - length / 2), Math.min(length, side) / 2);
    const x = keep(px(percentX), context.measureText(text).width, px(100));
    context.fillText(text, x, Math.round(keep(py(percentY), height, py(100)) + 0.25 * height));
  },
};

const trace = <Form extends FormName>(context: Context, shape: WhiteboardShape<Form>, ruler: Ruler) =>
  FORMS[shape.formName](context, shape, ruler);

export function drawShapes(context: Context, shapes: readonly WhiteboardShape[], size: Size, opacity = 1) {
  const ruler = rulerOf(size);
  for (const shape of shapes) {
    context.save();
    context.globalAlpha = opacity;
    context.strokeStyle = context.fillStyle = shape.color;
    if (shape.formName !== 'text') context.lineWidth = ruler.size(shape.percentLineWidth);
    context.beginPath();
    trace(context, shape, ruler);
    context.stroke();
    context.restore();
  }
}

/** Draws the picture with all shapes on it. Where the picture is transparent, the board is white. */
export function drawBoard(
  context: Context,
  picture: CanvasImageSource,
  shapes: readonly WhiteboardShape[],
  size: Size,
) {
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, size.width, size.height);
  context.drawImage(picture, 0, 0, size.width, size.height);
  drawShapes(context, shapes, size);
}
