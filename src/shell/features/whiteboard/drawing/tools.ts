import type { FormName, Point, WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import { palette } from '../../../core/palette.ts';
import type { Size } from '../../collaboration/zoom/zoomEngine.ts';
import { DEFAULTS } from '../messages.ts';
import { rulerOf } from './shapes.ts';

export const availableColors = [
  ...palette({ amount: 6, steps: 2, conversion: 'hex' }).map(String),
  '#000000',
  '#FFFFFF',
];

/** Widths in percent of the board's longer side. */
export const availableWidths = {
  finePen: { width: 0.25, class: 'whiteboard-pen-width-smallest' },
  thinPen: { width: 0.75, class: 'whiteboard-pen-width-small' },
  mediumPen: { width: 1.25, class: 'whiteboard-pen-width-middle' },
  thickPen: { width: 2.25, class: 'whiteboard-pen-width-bigger' },
  veryThickPen: { width: 3, class: 'whiteboard-pen-width-biggest' },
};

/** A press on the board, in its pixels. */
export interface Drag {
  from: Point;
  to: Point;
  size: Size;
  pen: { color: string; percentLineWidth: number };
  /** The shape that this drag has made so far; for a text, also the one that is being written. */
  sketch?: WhiteboardShape;
}

interface Tool {
  label: string;
  icon: string;
  /** A press that doesn't move leaves its mark, too. */
  marksTap?: true;
  shapeOf(drag: Drag): WhiteboardShape;
}

/** In pixels of the board. A shorter move comes from a trembling hand. */
const LEAST_MOVE = 5;
const FIRST_FONT_SIZE = 5;
const LEAST_FONT_SIZE = 4;

const isApart = (one: Point, other: Point) =>
  Math.abs(one.x - other.x) > LEAST_MOVE || Math.abs(one.y - other.y) > LEAST_MOVE;

const percent = ({ x, y }: Point, { width, height }: Size): [number, number] => [
  (x / width) * 100,
  (y / height) * 100,
];

/** The start of the drag and its length, both in percent. */
function spanOf({ from, to, size }: Drag) {
  const [percentX, percentY] = percent(from, size);
  const [dx, dy] = percent({ x: to.x - from.x, y: to.y - from.y }, size);
  return { start: { percentX, percentY }, dx, dy };
}

export const availableTools: Record<FormName, Tool> = {
  curve: {
    label: 'dialog.whiteboard.ariaLabel.pencil',
    icon: 'edit',
    marksTap: true,
    shapeOf({ from, to, size, pen, sketch }) {
      const start = percent(from, size);
      // It begins as a dot, which takes two points.
      const points = sketch?.formName === 'curve' ? sketch.percentCurveCoordinates : [start, start];
      const [x, y] = points.at(-1) ?? start;
      const { px, py } = rulerOf(size);
      const added = isApart({ x: px(x), y: py(y) }, to) ? [percent(to, size)] : [];
      return { formName: 'curve', ...pen, percentCurveCoordinates: [...points, ...added] };
    },
  },

  rect: {
    label: 'dialog.whiteboard.ariaLabel.rect',
    icon: 'crop_square',
    shapeOf(drag) {
      const { start, dx, dy } = spanOf(drag);
      return {
        formName: 'rect',
        ...drag.pen,
        percentX: start.percentX + dx / 2,
        percentY: start.percentY + dy / 2,
        percentLenghtX: dx / 2,
        percentLenghtY: dy / 2,
        percentToX: 0.1,
        percentToY: 0.1,
      };
    },
  },

  circle: {
    label: 'dialog.whiteboard.ariaLabel.circle',
    icon: 'radio_button_unchecked',
    shapeOf(drag) {
      const { from, to, size, pen } = drag;
      const percentRadius =
        (Math.hypot(to.x - from.x, to.y - from.y) / Math.max(size.width, size.height)) * 100;
      return { formName: 'circle', ...pen, ...spanOf(drag).start, percentRadius };
    },
  },

  arrow: {
    label: 'dialog.whiteboard.ariaLabel.arrow',
    icon: 'north_east',
    shapeOf(drag) {
      const [destinationPercentX, destinationPercentY] = percent(drag.to, drag.size);
      const tip = { destinationPercentX, destinationPercentY };
      return { formName: 'arrow', ...DEFAULTS.arrow, ...drag.pen, ...spanOf(drag).start, ...tip };
    },
  },

  text: {
    label: 'dialog.whiteboard.ariaLabel.text',
    icon: 'title',
    marksTap: true,
    shapeOf(drag) {
      const { from, to, pen, sketch } = drag;
      const { start, dx, dy } = spanOf(drag);
      const written = sketch?.formName === 'text' ? sketch : { text: '', percentFontSize: FIRST_FONT_SIZE };
      const percentFontSize = isApart(from, to)
        ? Math.max(Math.hypot(dx, dy), LEAST_FONT_SIZE)
        : written.percentFontSize;
      return { formName: 'text', text: written.text, color: pen.color, ...start, percentFontSize };
    },
  },
};
