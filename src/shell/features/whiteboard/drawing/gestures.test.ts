import { expect, onTestFinished, test, vi } from 'vitest';

import type { FormName, ZoomSync } from '../../../../protocol/whiteboard.ts';
import { state } from '../../../../shared/state.ts';
import { UNZOOMED } from '../../collaboration/zoom/zoomEngine.ts';
import { EMPTY_BOARD } from '../board.ts';
import { createDesk, deskOf } from './desk.ts';
import { createGestures } from './gestures.ts';

type Way = [x: number, y: number][];

const double = { ...UNZOOMED, zoomed: 2, zoomsteps: 1 };

function atBoard(selectedTool: FormName = 'curve', zoom?: ZoomSync) {
  vi.useFakeTimers();
  const life = new AbortController();
  onTestFinished(() => void (life.abort(), vi.useRealTimers()));
  const session = { receivedZoom: state(zoom), sendDrawing: vi.fn(), syncZoom: vi.fn() };
  const desk = createDesk(session, 'red');
  desk.choose({ selectedTool });
  const gestures = createGestures(session, desk, { width: 1000, height: 500 }, life.signal);
  function drag(way: Way, button: 'primary' | 'secondary' = 'primary') {
    const pointers = way.map(([x, y]) => ({ id: 1, at: { x, y } }));
    gestures.press(pointers[0]!, button);
    pointers.forEach(gestures.move);
    gestures.release(1);
  }
  return { session, desk, gestures, drag, sent: () => session.sendDrawing.mock.calls.flat() };
}

const pen = { color: 'red', percentLineWidth: 0.75 };

// prettier-ignore
test.each<[FormName, Way, object | undefined]>([
  ['curve', [[100, 100]], { percentCurveCoordinates: [[10, 20], [10, 20]] }],
  ['curve', [[100, 100], [105, 95], [200, 100]], { percentCurveCoordinates: [[10, 20], [10, 20], [20, 20]] }],
  ['rect', [[500, 250], [300, 300]], { percentX: 40, percentY: 55, percentLenghtX: -10, percentLenghtY: 5, percentToX: 0.1, percentToY: 0.1 }],
  ['circle', [[500, 250], [560, 330]], { percentX: 50, percentY: 50, percentRadius: 10 }],
  ['arrow', [[0, 0], [500, 500]], { percentX: 0, percentY: 0, destinationPercentX: 50, destinationPercentY: 100, headlengthPercent: 5 }],
  ['rect', [[100, 100]], undefined],
  ['circle', [[100, 100]], undefined],
  ['arrow', [[100, 100]], undefined],
])('the %s along %j sends %j', (formName, way, fields) => {
  const { drag, sent } = atBoard(formName);
  drag(way);
  expect(sent()).toEqual(fields ? [{ formName, ...pen, ...fields }] : []);
});

test('a text is placed, sized and recoloured here, and goes out when it is done', () => {
  const { desk, drag, sent } = atBoard('text');
  desk.textChanged('x'.repeat(49));
  desk.textChanged('x'.repeat(50));
  expect(desk.choices.get().pendingText).toMatchObject({ percentX: 50, percentY: 50, percentFontSize: 10 });
  drag([
    [100, 100],
    [110, 100],
  ]);
  desk.selectColor('blue');
  expect(sent()).toEqual([]);
  desk.finishTextEdit();
  desk.finishTextEdit();
  expect(sent()).toEqual([
    { formName: 'text', text: 'x'.repeat(49), color: 'blue', percentX: 10, percentY: 20, percentFontSize: 4 },
  ]);
  expect(desk.choices.get().selectedTool).toBe('curve');
});

test("a shape lands where it shows on a zoomed board, and another's zoom doesn't move the board under it", () => {
  const { gestures, session, sent } = atBoard('arrow', double);
  gestures.press({ id: 1, at: { x: 0, y: 0 } }, 'primary');
  session.receivedZoom.set(UNZOOMED);
  gestures.press({ id: 2, at: { x: 9, y: 9 } }, 'primary');
  gestures.release(2);
  gestures.move({ id: 1, at: { x: 1000, y: 500 } });
  gestures.release(1);
  expect(sent()).toMatchObject([
    { percentX: 25, percentY: 25, destinationPercentX: 75, destinationPercentY: 75 },
  ]);
  expect(session.syncZoom).toHaveBeenLastCalledWith(double);
});

test.each<[string, Way, 'primary' | 'secondary', string, number]>([
  ['a secondary click switches the mode', [[500, 250]], 'secondary', 'zoom', 0],
  [
    'a secondary drag pans',
    [
      [500, 250],
      [460, 250],
    ],
    'secondary',
    'draw',
    40,
  ],
  [
    'a drag on the overview pans',
    [
      [930, 450],
      [940, 450],
    ],
    'primary',
    'draw',
    100,
  ],
])('while drawing, %s', (_, way, button, mode, x) => {
  const { desk, drag, sent, session } = atBoard('curve', double);
  drag(way, button);
  expect([desk.choices.get().mode, sent()]).toEqual([mode, []]);
  expect(session.syncZoom.mock.lastCall?.[0].zoomIn.x).toBeCloseTo(x);
});

test('the wheel is told once, when it rests', () => {
  const { gestures, session } = atBoard();
  for (let turn = 0; turn < 2; turn++) {
    gestures.wheel(-100, { x: 0, y: 0 });
    vi.advanceTimersByTime(499);
  }
  vi.advanceTimersByTime(1);
  expect(session.syncZoom.mock.calls).toMatchObject([[{ zoomed: 2.5 }]]);
});

test('a text that is still being typed when the board closes counts as drawn', () => {
  const session = { board: state(EMPTY_BOARD), life: new AbortController(), sendDrawing: vi.fn() };
  deskOf(session, () => 'red').textChanged('Seal');
  expect(session.board.get().hasNewShapes).toBe(false);
  session.life.abort();
  expect(session.board.get()).toMatchObject({ hasNewShapes: true, shapes: [{ text: 'Seal' }] });
});
