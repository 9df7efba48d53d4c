import { expect, onTestFinished, test, vi } from 'vitest';

import type { FormName, ZoomSync } from '../../../../protocol/whiteboard.ts';
import { state } from '../../../../shared/state.ts';
import { UNZOOMED } from '../../collaboration/zoom/zoomEngine.ts';
import { EMPTY_BOARD } from '../board.ts';
import { createBoardControls } from './boardControls.ts';
import { createDrawingByKeys } from './drawByKeys.ts';
import { createGestures } from './gestures.ts';

type Way = [x: number, y: number][];

const double = { ...UNZOOMED, zoomed: 2, zoomsteps: 1 };

function atBoard(selectedTool: FormName = 'curve', zoom?: ZoomSync) {
  vi.useFakeTimers();
  const life = new AbortController();
  onTestFinished(() => void (life.abort(), vi.useRealTimers()));
  const session = {
    board: state(EMPTY_BOARD),
    life,
    receivedZoom: state(zoom),
    sendDrawing: vi.fn(),
    syncZoom: vi.fn(),
  };
  const controls = createBoardControls(session, 'red');
  controls.choose({ selectedTool });
  const size = { width: 1000, height: 500 };
  const gestures = createGestures(session, controls, size, life.signal);
  function drag(way: Way, button: 'primary' | 'secondary' = 'primary') {
    const pointers = way.map(([x, y]) => ({ id: 1, at: { x, y } }));
    gestures.press(pointers[0]!, button);
    pointers.forEach(gestures.move);
    gestures.release(1);
  }
  /** Taps with a finger that slides a little, as all do. */
  function tap(x: number, y: number) {
    gestures.press({ id: 1, at: { x, y }, slip: 10 }, 'primary');
    for (const slid of [6, 0]) gestures.move({ id: 1, at: { x: x + slid, y }, slip: 10 });
    gestures.release(1);
  }
  const byKeys = createDrawingByKeys(gestures, controls, size);
  /** Presses keys by their names. "Right*3" is held, "Enter" pressed. */
  function type(keys: string) {
    for (const [, key, times = 1] of keys.matchAll(/([^\s*]+)(?:\*(\d+))?/g))
      for (let time = 0; time < Number(times); time++)
        byKeys.press(key!.replace(/^(?=Left|Right|Up|Down)/, 'Arrow'), { isRepeated: time > 0 });
  }
  return {
    session,
    controls,
    gestures,
    drag,
    tap,
    type,
    byKeys,
    sent: () => session.sendDrawing.mock.calls.flat(),
  };
}

const pen = { color: 'red', percentLineWidth: 0.75 };

// prettier-ignore
test.each<[FormName, Way, object]>([
  ['curve', [[100, 100]], { percentCurveCoordinates: [[10, 20], [10, 20]] }],
  ['curve', [[100, 100], [105, 95], [200, 100]], { percentCurveCoordinates: [[10, 20], [10, 20], [20, 20]] }],
  ['rect', [[500, 250], [300, 300]], { percentX: 40, percentY: 55, percentLenghtX: -10, percentLenghtY: 5, percentToX: 0.1, percentToY: 0.1 }],
  ['circle', [[500, 250], [560, 330]], { percentX: 50, percentY: 50, percentRadius: 10 }],
  ['arrow', [[0, 0], [500, 500]], { percentX: 0, percentY: 0, destinationPercentX: 50, destinationPercentY: 100, headlengthPercent: 5 }],
])('the %s along %j sends %j', (formName, way, fields) => {
  const { drag, sent } = atBoard(formName);
  drag(way);
  expect(sent()).toEqual([{ formName, ...pen, ...fields }]);
});

test.each<[FormName, number]>([
  ['rect', 0],
  ['circle', 0],
  ['arrow', 0],
  ['curve', 1],
])('a tap with the %s sends %i', (formName, times) => {
  const { gestures, tap, sent } = atBoard(formName);
  tap(100, 100);
  expect([sent().length, gestures.sketch.get()]).toEqual([times, undefined]);
});

test('keys draw: a line or a shape between two presses, a text at the cross', () => {
  const { controls, type, sent } = atBoard('curve');
  type('Left*5 Enter Right*5 Enter Right*5');
  const [line] = sent();
  expect(line.percentCurveCoordinates.at(0)).toEqual([expect.closeTo(30), 50]);
  expect(line.percentCurveCoordinates.at(-1)[0]).toBeGreaterThan(49);
  controls.choose({ selectedTool: 'rect' });
  type('Enter Left*5 Up*5 Enter');
  expect(sent().at(-1)).toMatchObject({
    formName: 'rect',
    percentX: 60,
    percentLenghtX: expect.closeTo(-10),
  });
  controls.choose({ selectedTool: 'text' });
  type('Enter');
  expect(controls.choices.get()).toMatchObject({ menu: 'tool', pendingText: { percentX: 50 } });
  expect(sent()).toHaveLength(2);
});

test('keys zoom about the cross, and at the edge go on to what lies beside', () => {
  const { gestures, type, session } = atBoard('curve');
  type('Left*20 + +');
  const { zoomed, zoomIn } = gestures.view.get();
  expect([zoomed, zoomIn.x]).toEqual([2.5, -500]);
  type('Right*50');
  expect(gestures.view.get().zoomIn.x).toBeGreaterThan(0);
  expect(session.syncZoom).not.toHaveBeenCalled();
  vi.advanceTimersByTime(500);
  expect(session.syncZoom).toHaveBeenCalledOnce();
});

test('Enter on the overview keeps no mouse from drawing', () => {
  const { drag, type, sent } = atBoard('curve');
  type('+ Right*11 Down*11 Enter');
  drag([[100, 100]]);
  expect(sent()).toHaveLength(1);
});

test('a line that the keys have begun ends when they go elsewhere, and keeps no mouse from drawing', () => {
  const { drag, byKeys, type, sent } = atBoard('curve');
  type('Enter Left');
  byKeys.lift();
  type('Enter Left');
  drag([[100, 100]]);
  expect(sent()).toHaveLength(3);
});

test('a text is placed, sized and recoloured here, and goes out when it is done', () => {
  const { controls, drag, sent } = atBoard('text');
  controls.textChanged('x'.repeat(49));
  controls.textChanged('x'.repeat(50));
  expect(controls.choices.get().pendingText).toMatchObject({
    percentX: 50,
    percentY: 50,
    percentFontSize: 10,
  });
  drag([
    [100, 100],
    [110, 100],
  ]);
  controls.selectColor('blue');
  expect(sent()).toEqual([]);
  controls.finishTextEdit();
  controls.finishTextEdit();
  expect(sent()).toEqual([
    { formName: 'text', text: 'x'.repeat(49), color: 'blue', percentX: 10, percentY: 20, percentFontSize: 4 },
  ]);
  expect(controls.choices.get().selectedTool).toBe('curve');
});

test('a typed text stands in the middle of what is seen, and is no wider', () => {
  const { gestures } = atBoard('text', double);
  const context = { measureText: (text: string) => ({ width: 100 * text.length }) };
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(gestures.placeFor('弁を交換')).toEqual({ percentX: 50, percentY: 50, percentFontSize: 5 });
  expect(gestures.placeFor('弁'.repeat(19))).toMatchObject({ percentFontSize: 2.5 });
});

test.each<[string, (controls: ReturnType<typeof atBoard>['controls']) => void, number]>([
  ['another menu opens', (controls) => controls.toggleMenu('more'), 1],
  ['its own closes', (controls) => controls.toggleMenu('tool'), 1],
  ['the zoom mode begins', (controls) => controls.toggleMode(), 1],
  ['it gets another colour', (controls) => controls.toggleMenu('color'), 0],
])('a text that stands on the board when %s', (_, act, count) => {
  const { controls, sent } = atBoard('text');
  controls.toggleMenu('tool');
  controls.textChanged('Seal');
  act(controls);
  expect(sent()).toHaveLength(count);
});

test('a second finger takes the begun line back, and zooms', () => {
  const { gestures, session, drag, sent } = atBoard('curve');
  const finger = (id: number, x: number) => ({ id, at: { x, y: 250 }, isFinger: true });
  gestures.press(finger(1, 400), 'primary');
  gestures.move(finger(1, 390));
  gestures.press(finger(2, 600), 'primary');
  gestures.move(finger(2, 700));
  expect(gestures.sketch.get()).toBeUndefined();
  gestures.release(1);
  gestures.release(2);
  expect(sent()).toEqual([]);
  expect(session.syncZoom.mock.lastCall?.[0].zoomed).toBeGreaterThan(2);
  drag([[100, 100]]);
  expect(sent()).toHaveLength(1);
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
  const { controls, drag, sent, session } = atBoard('curve', double);
  drag(way, button);
  expect([controls.choices.get().mode, sent()]).toEqual([mode, []]);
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
  createBoardControls(session, 'red').textChanged('Seal');
  expect(session.board.get().hasNewShapes).toBe(false);
  session.life.abort();
  expect(session.board.get()).toMatchObject({
    hasNewShapes: true,
    // The writer is asked whether to save it, whoever closes the board.
    shapes: [{ text: 'Seal' }],
  });
});
