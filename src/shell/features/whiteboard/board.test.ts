import { expect, test } from 'vitest';

import type { BoardStep } from '../../../protocol/whiteboard.ts';
import { applyStep, asSaved, EMPTY_BOARD, flagsOf, showing } from './board.ts';
import { boardSize, savedSize } from './drawing/sizes.ts';
import { DEFAULTS, readMessage } from './messages.ts';

const stepOf = (word: string): BoardStep =>
  word === 'UNDO' || word === 'REDO' || word === 'CLEAR'
    ? { message: word }
    : { message: 'DRAW', shape: { formName: 'text', ...DEFAULTS.text, text: word } };

test.each([
  ['', '', 'save'],
  ['a', 'a', 'undo clear save'],
  ['a UNDO', '', 'redo save'],
  ['a b UNDO UNDO UNDO REDO', 'a', 'undo redo clear save'],
  ['a b UNDO UNDO REDO REDO REDO', 'ab', 'undo clear save'],
  ['a b UNDO c REDO', 'ac', 'undo clear save'],
  ['a b c UNDO CLEAR', '', 'undo save'],
  ['a b CLEAR REDO UNDO', 'ab', 'undo clear save'],
  ['a b CLEAR UNDO UNDO', 'a', 'undo redo clear save'],
  ['a b CLEAR c UNDO UNDO', '', 'redo save'],
  ['a SAVED', 'a', 'undo clear'],
  ['a b SAVED UNDO', 'a', 'undo redo clear save'],
])('after "%s" the board shows "%s" and offers "%s"', (words, shown, offered) => {
  const steps = words.split(' ').filter(Boolean);
  const board = steps.reduce(
    (last, word) => (word === 'SAVED' ? asSaved(last) : showing(last, applyStep(last, stepOf(word)))),
    EMPTY_BOARD,
  );
  const flags = flagsOf(board);
  const commands = [
    !flags.lastUndoReached && 'undo',
    flags.somethingWasUndone && 'redo',
    !flags.whiteBoardCleared && 'clear',
    flags.whiteboardChanged && 'save',
  ];
  expect(board.shapes.map((shape) => shape.formName === 'text' && shape.text).join('')).toBe(shown);
  expect(commands.filter(Boolean).join(' ')).toBe(offered);
});

const point = { x: 0, y: 0 };
const syncObj = { zoomIn: point, coords: point, movedTo: point, zoomed: 2, zoomsteps: 1 };

test.each([
  null,
  { message: 'RELOAD' },
  { message: 'DRAW' },
  { message: 'DRAW', shape: { formName: 'constructor' } },
  { message: 'DRAW', shape: { formName: 'rect', percentX: null } },
  { message: 'DRAW', shape: { formName: 'circle', percentRadius: -1 } },
  { message: 'DRAW', shape: { formName: 'curve', percentCurveCoordinates: [[1, Infinity]] } },
  { message: 'DRAW', shape: { formName: 'text', text: 'x'.repeat(50) } },
  { message: 'ZOOM', syncObj: { ...syncObj, zoomed: 8.5 } },
  { message: 'ZOOM', syncObj: { ...syncObj, zoomed: 0 } },
  { message: 'ZOOM', syncObj: { ...syncObj, zoomIn: { x: '1', y: 1 } } },
])('%j is dropped', (body) => {
  expect(readMessage(body)).toBeUndefined();
});

test('a received shape is completed, and keeps what is not known', () => {
  expect(readMessage({ message: 'DRAW', shape: { formName: 'arrow', extra: 1 } })).toMatchObject({
    shape: { extra: 1, color: '#ffffff', headlengthPercent: 5 },
  });
});

test.each([
  [
    [640, 480],
    [1280, 960],
    [640, 480],
  ],
  [
    [2000, 2000],
    [1280, 1280],
    [2000, 2000],
  ],
  [
    [3000, 4000],
    [960, 1280],
    [1280, 1707],
  ],
])('a picture of %j is drawn on as %j and saved as %j', ([width = 0, height = 0], drawn, saved) => {
  expect([boardSize, savedSize].map((sizeOf) => Object.values(sizeOf({ width, height })))).toEqual([
    drawn,
    saved,
  ]);
});
