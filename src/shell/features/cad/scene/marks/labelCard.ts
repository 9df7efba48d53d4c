import { CanvasTexture, MathUtils, SRGBColorSpace, Sprite, SpriteMaterial } from 'three';

import { LONGEST_LABEL } from '../../state/marks.ts';

const FONT_SIZE = 200;
const FONT = `${FONT_SIZE}px Arial, sans-serif`;
const BORDER = 4;
const BORDER_COLOR = 'rgba(60, 103, 150, 1)';
const LINE_HEIGHT = 1.4 * FONT_SIZE;
const INDENT = 50 + BORDER;
const NARROWEST = 50 + 2 * BORDER;
const WIDEST = 6402;
/** A card that would be larger is drawn smaller: phones show nothing at all of a picture that they can't hold. */
const LARGEST = { side: 8192, pixels: 8_000_000 };

type Measure = (text: string) => number;

function wrap(line: string, room: number, measure: Measure): string[] {
  const rows: string[] = [];
  let row = '';
  for (const character of line) {
    if (character !== ' ' && measure(row + character) > room) {
      // Behind the last blank, so that words stay whole.
      const end = row.lastIndexOf(' ') + 1 || row.length;
      rows.push(row.slice(0, end));
      row = row.slice(end);
    }
    row += character;
  }
  return [...rows, row];
}

/** The rows of a card, and its width inside the border. */
export function layOutCard(text: string, measure: Measure) {
  const lines = text
    .slice(0, LONGEST_LABEL)
    .replace(/[\r\n]+$/, '')
    .split(/\r?\n/);
  const inner = MathUtils.clamp(Math.max(...lines.map((line) => measure(` ${line} `))), NARROWEST, WIDEST);
  const room = inner + 2 * BORDER - NARROWEST;
  return { inner, rows: lines.flatMap((line) => wrap(line, room, measure)) };
}

type Card = ReturnType<typeof layOutCard>;

/**
 * The size of the card's picture, in the units in which the card is laid out, and the share of the card that it may
 * have.
 */
export function pictureSize({ inner, rows }: Card) {
  const width = inner + 2 * BORDER;
  const height = LINE_HEIGHT * rows.length + 2 * BORDER;
  const share = Math.min(
    1,
    LARGEST.side / Math.max(width, height),
    Math.sqrt(LARGEST.pixels / width / height),
  );
  return { width, height, share };
}

/** The size of the card in scene units, so that it can be read from where it was written. */
export function cardSize({ inner, rows }: Card, distance: number) {
  const rowHeight = MathUtils.clamp(distance / 2, 4, 10) / 10;
  const widthInRows = (inner + 2 * BORDER) / (LINE_HEIGHT + 2 * BORDER);
  return { x: widthInRows * rowHeight, y: rows.length * rowHeight, z: 1 };
}

function pen() {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) throw new Error('The browser has no room for a label.');
  context.font = FONT;
  return context;
}

export function measureCard(text: string) {
  const context = pen();
  return layOutCard(text, (part) => context.measureText(part).width);
}

export function createCard(text: string, borderColor: string | null | undefined): Sprite {
  const layout = measureCard(text);
  const { inner, rows } = layout;
  const { width, height, share } = pictureSize(layout);
  const context = pen();
  const { canvas } = context;
  canvas.width = width * share;
  canvas.height = height * share;
  context.scale(share, share);

  context.roundRect(2, 2, inner + BORDER, (rows.length - 1) * FONT_SIZE + LINE_HEIGHT + BORDER, 6);
  context.fillStyle = 'white';
  context.strokeStyle = borderColor || BORDER_COLOR;
  context.lineWidth = BORDER;
  context.fill();
  context.stroke();
  context.font = FONT;
  context.fillStyle = 'black';
  rows.forEach((row, index) => context.fillText(row, INDENT, BORDER + (index + 1) * FONT_SIZE));

  const map = Object.assign(new CanvasTexture(canvas), { colorSpace: SRGBColorSpace });
  // The clear rest below a card of several rows hides nothing behind it.
  return new Sprite(new SpriteMaterial({ map, alphaTest: 0.05 }));
}
