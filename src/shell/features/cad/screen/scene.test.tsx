// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react';
import { Vector3, type MeshPhongMaterial, type Object3D } from 'three';
import { Line2 } from 'three/addons/lines/Line2.js';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

import { plainKit } from '../../../../ui/kit.ts';
import { archiveOf } from '../scene/testing.ts';
import { graphicsCard } from './standInRenderer.ts';
import { button, MACHINE, passes, showViewer } from './testing.tsx';

vi.mock('three', async (original) => ({
  ...(await original<object>()),
  WebGLRenderer: (await import('./standInRenderer.ts')).StandInRenderer,
}));

const [LEFT_PIN, HOUSING, RIGHT_PIN] = [0, 1, 2];
const BESIDE = { clientX: 20, clientY: 700 };

const near = (point: Vector3) => [...point].map((length) => expect.closeTo(length, 3));
const hexOf = ({ material }: { material: MeshPhongMaterial }) => material.color.getHexString();
const shifted = (spot: typeof BESIDE, x: number, y = 0) => ({
  clientX: spot.clientX + x,
  clientY: spot.clientY + y,
});

describe('a loaded model', () => {
  test('stands alike for everybody, also in a scene that has dropped parts', async () => {
    const whole = await showViewer();
    const { fixedScale, fixedBox } = whole.viewer.getModel();
    expect([...whole.centreOf(HOUSING)]).toEqual(near(new Vector3(-1, -1, 0)));
    const rightPin = whole.centreOf(RIGHT_PIN);
    expect([...rightPin]).toEqual(near(new Vector3(7, -1, 0)));
    whole.close();

    const answer = MACHINE.map((block, part) => ({ ...block, isDropped: part !== RIGHT_PIN }));
    const rest = await showViewer({ answer, model: { fixedScale, fixedBox } });
    expect([...rest.centreOf(0)]).toEqual(near(rightPin));
  });

  test('shows black, white and glass so that shape and highlight can be seen', async () => {
    const { meshOf, over, renderer, stroke } = await showViewer();
    expect([LEFT_PIN, HOUSING].map(meshOf).map(hexOf)).toEqual(['333333', 'e6e6e6']);
    expect(meshOf(RIGHT_PIN).material.opacity).toBe(0.3);

    fireEvent.pointerMove(renderer.domElement, over(LEFT_PIN));
    expect(hexOf(meshOf(LEFT_PIN))).toBe('4c4c4c');
    await stroke([over(RIGHT_PIN)]);
    expect([hexOf(meshOf(RIGHT_PIN)), meshOf(RIGHT_PIN).material.opacity]).toEqual(['16c080', 0.5]);
  });

  test.each([
    [498, true],
    [499, false],
  ])('with the highest part number %d has outlines: %s', async (highest, hasOutlines) => {
    const answer = Array.from({ length: highest + 1 }, (_, part) => ({ isDropped: part < highest }));
    const { viewer, named, over, stroke } = await showViewer({ answer });
    await stroke([over(0)]);
    expect(viewer.settings.get().showShadowSelectionLines).toBe(hasOutlines);
    expect(named('outlineMesh').some(({ visible }) => visible)).toBe(hasOutlines);
  });

  test('reaches the graphics card in portions, so that the page answers meanwhile', async () => {
    const { renderer } = await showViewer({ answer: Array.from({ length: 200 }, () => ({})) });
    expect(renderer.uploads.reduce((sum, parts) => sum + parts)).toBe(200);
    expect(Math.max(...renderer.uploads)).toBeLessThan(100);
  });

  test('is not drawn while it rests, and leaves nothing behind when it is closed', async () => {
    const { renderer, close, sent } = await showViewer({ isInCall: false });
    renderer.render.mockClear();
    await passes(5000);
    expect(renderer.render).not.toHaveBeenCalled();

    close();
    await passes();
    expect([renderer.forceContextLoss.mock.calls.length, vi.getTimerCount(), sent]).toEqual([1, 0, []]);
    expect(fireEvent.contextMenu(document.body)).toBe(true);
  });

  test.each([
    [{ answer: 404 }, false, 'FILE NOT FOUND'],
    [{}, true, 'THIS DEVICE CANNOT SHOW 3D'],
  ])('that cannot be shown says why, and can be loaded again', async (setting, isMissing, line) => {
    graphicsCard.isMissing = isMissing;
    onTestFinished(() => void (graphicsCard.isMissing = false));
    const { sent, answers } = await showViewer(setting);
    expect(screen.getByRole('alert').textContent).toContain(line);
    expect(document.getElementById('dddW-loadingText')).toBeNull();
    graphicsCard.isMissing = false;
    answers['GET /api/cadModels/getCadModel/m/hq'] = archiveOf('gear_hq', MACHINE);
    fireEvent.click(screen.getByRole('button', { name: 'general.button.tryAgain' }));
    await vi.waitFor(async () => {
      await passes();
      expect(sent.at(-1)).toMatchObject({ command: 'ready' });
    });
    expect([screen.queryByRole('alert'), sent.some(({ command }) => command === 'peerDisconnected')]).toEqual(
      [null, false],
    );
  });
});

describe('the pointer', () => {
  test.each([
    ['a click', {}, 0, 0, [LEFT_PIN]],
    ['a right click', { button: 2 }, 0, 0, [LEFT_PIN, RIGHT_PIN]],
    ['a click of a hand that trembles', {}, 3, 0, [LEFT_PIN]],
    ['a drag', {}, 30, 0, []],
    ['a tap', { pointerType: 'touch' }, 0, 100, []],
    ['a resting finger that trembles', { pointerType: 'touch' }, 3, 250, [LEFT_PIN]],
    ['a slow swipe', { pointerType: 'touch' }, 30, 250, []],
  ])('%s on a pin', async (_, how, distance, holdTime, selected) => {
    const { viewer, over, stroke, sentOf } = await showViewer();
    await stroke([over(LEFT_PIN), shifted(over(LEFT_PIN), distance)], how, holdTime);
    expect(viewer.state.get().selected).toEqual(selected);
    if (selected.length === 0) expect(sentOf('camera')).toHaveLength(1);
  });

  test('makes a pressed part the one to focus on, until it is let go', async () => {
    const { renderer, over, centreOf, stroke, press, sentOf } = await showViewer();
    const aimsAt = (part: number) => {
      const [x, y, z] = near(centreOf(part));
      expect(sentOf('camera').at(-1)).toMatchObject({ targetPos: { x, y, z } });
    };
    await stroke([over(LEFT_PIN)]);
    fireEvent.pointerDown(renderer.domElement, { pointerId: 1, ...over(RIGHT_PIN) });
    await press('A');
    aimsAt(RIGHT_PIN);
    fireEvent.pointerUp(renderer.domElement, { pointerId: 1, ...BESIDE });
    await press('A');
    aimsAt(LEFT_PIN);
  });

  test('passes through hidden and faded parts', async () => {
    const { viewer, over, stroke, hears } = await showViewer();
    await hears({ command: 'treeHideObjects', meshNumbers: [LEFT_PIN], setMultiSelected: false });
    await stroke([over(LEFT_PIN)]);
    await hears({ command: 'onSliderOpacity', value: 0 });
    await stroke([over(HOUSING)]);
    expect(viewer.state.get().selected).toEqual([]);
  });

  test('selects what a box holds whole, and the camera stands still meanwhile', async () => {
    const { viewer, camera, over, stroke, sentOf } = await showViewer();
    const before = camera().position.clone();
    await stroke([shifted(over(LEFT_PIN), -100, -100), shifted(over(HOUSING), 0, 100)], { ctrlKey: true });
    expect(viewer.state.get().selected).toEqual([LEFT_PIN]);
    expect(sentOf('toggleSelectedObjects')).toMatchObject([{ peerMultiSelected: true }]);
    expect([...camera().position]).toEqual(near(before));
  });

  async function atWheel() {
    const shown = await showViewer();
    const { camera, renderer, over } = shown;
    const spot = over(HOUSING);
    fireEvent.pointerMove(renderer.domElement, spot);
    const how = { deltaMode: 0, ...spot };
    return {
      ...shown,
      place: () => camera().position.clone(),
      turn(times: number, deltaY: number, more: Partial<WheelEvent> = {}) {
        for (let time = 0; time < times; time++)
          renderer.domElement.dispatchEvent(Object.assign(new Event('wheel'), { deltaY, ...how, ...more }));
        return passes();
      },
    };
  }

  test.each([
    ['a wheel', 3, -100, {}],
    ['a wheel that tells lines', 3, -3, { deltaMode: 1 }],
    ['a trackpad', 75, -4, {}],
    ['a swing', 1, -300, {}],
    ['two fingers that part on a trackpad', 15, -2, { ctrlKey: true }],
  ])('zooms by how far %s was turned, the same way back, and tells the others once', async (...turn) => {
    const [, times, deltaY, how] = turn;
    const { place, turn: turnWheel, sentOf } = await atWheel();
    const before = place();
    await turnWheel(times, deltaY, how);
    expect(place().distanceTo(before)).toBeCloseTo(9);
    expect(sentOf('camera')).toHaveLength(1);
    await turnWheel(times, -deltaY, how);
    expect([...place()]).toEqual(near(before));
  });

  test('after a long way out, Focus comes back to the part that was selected last', async () => {
    const { turn, camera, over, stroke, press, centreOf, sentOf } = await atWheel();
    for (const pin of [LEFT_PIN, RIGHT_PIN]) await stroke([over(pin)]);
    await turn(300, 100);
    await press('A');
    const [x, y, z] = near(centreOf(RIGHT_PIN));
    expect(sentOf('camera').at(-1)).toMatchObject({ targetPos: { x, y, z } });
    expect(camera().position.distanceTo(centreOf(RIGHT_PIN))).toBeCloseTo(53);
  });
});

describe('turns and explosions', () => {
  test('the fifth quarter turn goes the short way', async () => {
    const { meshOf, press } = await showViewer();
    for (const key of 'DDDD') await press(key);
    fireEvent.click(button('rotateX')!);
    await passes(80);
    expect(meshOf(HOUSING).parent!.rotation.x).toBeGreaterThan(-Math.PI / 2);
    await passes();
    expect(meshOf(HOUSING).parent!.rotation.x).toBeCloseTo(-Math.PI / 2);
  });

  test('a slider moves the parts at once, and reaches the others when it is let go', async () => {
    const { centreOf, sentOf } = await showViewer();
    const slider = screen.getByRole('slider', { name: /explosion/ });
    for (const value of [3, 7, 10]) fireEvent.input(slider, { target: { value } });
    await passes();
    expect(centreOf(RIGHT_PIN).distanceTo(centreOf(HOUSING))).toBeCloseTo(3 * 8);
    expect(sentOf('onSliderExplosion')).toEqual([]);
    fireEvent.pointerUp(document.body);
    expect(sentOf('onSliderExplosion')).toMatchObject([{ value: 10 }]);
  });

  test('whoever looks at a part of an exploded model stays where they are when it closes', async () => {
    const { press, camera, over, stroke, hears } = await showViewer();
    await hears({ command: 'onSliderExplosion', value: 10 });
    await stroke([over(RIGHT_PIN)]);
    await press('A');
    const before = camera().position.clone();
    await hears({ command: 'onSliderExplosion', value: 0 });
    expect(camera().position.distanceTo(before)).toBeLessThan(1);
  });

  test('however far somebody pans, the model stays in sight', async () => {
    const { over, stroke } = await showViewer();
    for (let time = 0; time < 10; time++) await stroke([BESIDE, shifted(BESIDE, 900)], { button: 2 });
    expect(over(HOUSING).clientX).toBeLessThan(innerWidth);
  });
});

describe('strokes and labels', () => {
  type Shown = Awaited<ReturnType<typeof showViewer>>;

  /** The stroke's first point, the card and the arrow's tip, in the frame of their part. */
  function marksOn({ named, meshOf }: Shown, part: number) {
    const inPart = (object: Object3D, point = new Vector3()) =>
      meshOf(part).worldToLocal(object.localToWorld(point));
    const [line] = named('AnnotationMeshLine');
    const [card, arrow] = named('SpriteGroup')[0]!.children;
    if (!(line instanceof Line2)) throw new Error('No stroke is drawn.');
    const start = new Vector3().fromBufferAttribute(line.geometry.getAttribute('instanceStart'), 0);
    return { start: inPart(line, start), card: inPart(card!), tip: inPart(arrow!.children[1]!) };
  }

  async function write({ stroke }: Shown, spot: typeof BESIDE, value: string) {
    await stroke([spot], { ctrlKey: true });
    const input = screen.getByRole('textbox');
    fireEvent.change(input, { target: { value } });
    fireEvent.keyDown(input, { key: 'Enter' });
    fireEvent.keyUp(input, { key: 'Enter' });
    await passes();
  }

  test('stay on their part through explosions and turns, for a member who comes later too', async () => {
    const author = await showViewer();
    const { over, stroke, press, hears, named, onScreen, sent } = author;
    await press('F');
    await hears({ command: 'onSliderExplosion', value: 3 });
    await press('R');
    await stroke([0, 1, 2, 6, 300].map((x) => shifted(over(RIGHT_PIN), x)));
    await write(author, over(RIGHT_PIN), 'Leaks');
    const written = marksOn(author, RIGHT_PIN);
    const card = onScreen(named('SpriteGroup')[0]!.children[0]!.getWorldPosition(new Vector3()));
    await stroke([card, shifted(card, 150, -40)], { ctrlKey: true });
    const { x, y, z } = named('SpriteGroup')[0]!.children[0]!.getWorldPosition(new Vector3());
    // Nothing has moved since the label was made: its group lies like the world.
    expect(author.sentOf('moveText')).toMatchObject([
      { objectPosition: { x: expect.closeTo(x), y: expect.closeTo(y), z: expect.closeTo(z) } },
    ]);
    await press('D');
    await hears({ command: 'onSliderExplosion', value: 0 });

    const marks = marksOn(author, RIGHT_PIN);
    const pin = author.meshOf(RIGHT_PIN).geometry.boundingBox;
    expect(pin.distanceToPoint(marks.start)).toBeLessThan(4);
    expect(pin.distanceToPoint(marks.tip)).toBeCloseTo(0);
    expect(marks.card.distanceTo(written.card)).toBeGreaterThan(100);
    expect(sent.find(({ command }) => command === 'particle')!.geometry).toHaveLength(3);
    await hears({ command: 'ready', width: 800, height: 600 });
    author.close();

    const latecomer = await showViewer();
    await latecomer.hears({ command: 'getSenderState', state: sent.at(-1)!.state });
    const theirs = marksOn(latecomer, RIGHT_PIN);
    for (const mark of ['start', 'card', 'tip'] as const)
      expect([...theirs[mark]]).toEqual(near(marks[mark]));
  });

  test('are also made by keys, which choose a part and come closer, too', async () => {
    const { viewer, camera, press } = await showViewer();
    const model = screen.getByRole('application');
    const type = (...keys: string[]) => {
      for (const key of keys) fireEvent.keyDown(model, { key, code: `Key${key.toUpperCase()}` });
      return passes();
    };
    await type('Enter');
    expect(viewer.state.get().selected).toEqual([HOUSING]);
    const before = camera().position.length();
    await type('+');
    expect(camera().position.length()).toBeLessThan(before);

    await press('R');
    await type('Enter', 'ArrowRight', 'ArrowDown', 'Enter');
    expect(viewer.state.get().strokes).toMatchObject([{ parentMeshId: HOUSING }]);
    await type('t');
    const input = screen.getByRole('textbox');
    fireEvent.change(input, { target: { value: 'Leaks' } });
    fireEvent.keyDown(input, { key: 'Enter' });
    fireEvent.keyUp(input, { key: 'Enter' });
    await passes();
    expect(viewer.state.get().labels).toMatchObject([{ text: 'Leaks' }]);
    expect(document.activeElement).toBe(model);
  });

  test('a press beside the model, a single move and an empty text make none', async () => {
    const shown = await showViewer();
    const { viewer, over, stroke, press } = shown;
    await press('R');
    await stroke([over(HOUSING), shifted(over(HOUSING), 2)]);
    await stroke([BESIDE], { ctrlKey: true });
    expect(screen.queryByRole('textbox')).toBeNull();
    await write(shown, over(HOUSING), '\n');
    expect(viewer.state.get()).toMatchObject({ strokes: [], labels: [] });
  });

  test.each([
    ['click', {}],
    ['resting finger', { pointerType: 'touch' }],
  ])('a %s on a card is not meant for the part behind it', async (_, how) => {
    const shown = await showViewer();
    const { viewer, over, stroke, named, onScreen } = shown;
    await write(shown, over(HOUSING), 'Leaks');
    const card = onScreen(named('SpriteGroup')[0]!.children[0]!.getWorldPosition(new Vector3()));
    await stroke([card], how, 250);
    expect(viewer.state.get().selected).toEqual([]);
  });

  test('commands of others wait while a label is typed, which a press beside it keeps', async () => {
    const { viewer, over, stroke, hears } = await showViewer();
    await stroke([over(HOUSING)], { ctrlKey: true });
    await hears({ command: 'onSliderExplosion', value: 5 });
    expect(viewer.state.get().explosion.value).toBe(0);
    fireEvent.change(screen.getByRole('textbox'), { target: { value: 'Leaks' } });
    fireEvent.pointerDown(document.body);
    await passes();
    expect(viewer.state.get()).toMatchObject({ explosion: { value: 5 }, labels: [{ text: 'Leaks' }] });
  });
});

describe('the screen', () => {
  test('keys press buttons, but not while one types, nor below a dialog', async () => {
    const { viewer, over, stroke, press } = await showViewer();
    await stroke([over(HOUSING)]);
    await press('X', screen.getByRole('slider', { name: /opacity/ }));
    fireEvent.click(button('settings')!);
    await press('X');
    expect(viewer.state.get().hidden).toEqual([]);

    await vi.dynamicImportSettled();
    await passes();
    fireEvent.click(screen.getByRole('button', { name: 'general.button.cancel' }));
    const hold = (key: string, how: object) =>
      fireEvent.keyDown(document.body, { ...how, keyCode: key.charCodeAt(0) });
    expect([...'CVSA'].map((key) => hold(key, { ctrlKey: true }))).toEqual([true, true, false, false]);
    // Ctrl is released first, and the key repeats.
    hold('X', { ctrlKey: true });
    hold('X', { repeat: true });
    await press('X');
    expect(viewer.state.get().hidden).toEqual([]);
    hold('X', {});
    await press('X');
    expect(viewer.state.get().hidden).toEqual([HOUSING]);
  });

  test('glasses that are told what to press find the word that closes it', async () => {
    plainKit.isHmt1 = true;
    onTestFinished(() => void (plainKit.isHmt1 = false));
    await showViewer();
    screen.getByText('general.button.close');
  });

  test('the tree hides a group, lights up parts, and takes all of a shape', async () => {
    const { viewer, meshOf, press } = await showViewer();
    const row = (name: string) => screen.getByRole('treeitem', { name });
    await press('Q');
    fireEvent.pointerEnter(row('Pins'));
    expect(hexOf(meshOf(LEFT_PIN))).toBe('4c4c4c');

    fireEvent.contextMenu(row('Pins'));
    fireEvent.contextMenu(row('Left pin'));
    await passes();
    expect(viewer.state.get().selected).toEqual([LEFT_PIN, RIGHT_PIN]);

    fireEvent.click(row('Pins').querySelector('.cad-tree-box')!);
    await passes();
    expect(['root', 'Pins', 'Housing'].map((name) => row(name).getAttribute('aria-checked'))).toEqual([
      'mixed',
      'false',
      'true',
    ]);
    expect(meshOf(RIGHT_PIN).visible).toBe(false);
  });

  test('in the tree, a key selects wherever the mouse rests; a right click on a check box hides', async () => {
    const { viewer, press } = await showViewer();
    await press('Q');
    const box = screen.getByRole('treeitem', { name: 'Left pin' }).querySelector('.cad-tree-box')!;
    const shown = async () => {
      await passes();
      const { hidden, selected } = viewer.state.get();
      return { hidden, selected };
    };
    fireEvent.pointerEnter(box);
    fireEvent.pointerDown(box);
    fireEvent.keyDown(screen.getByRole('tree'), { key: 'Enter' });
    expect(await shown()).toEqual({ hidden: [], selected: [LEFT_PIN] });
    fireEvent.keyDown(screen.getByRole('tree'), { key: 'ContextMenu' });
    expect(await shown()).toEqual({ hidden: [], selected: [LEFT_PIN, RIGHT_PIN] });
    const boxOfGroup = screen.getByRole('treeitem', { name: 'Pins' }).querySelector('.cad-tree-box')!;
    for (const pressed of [boxOfGroup, box]) {
      fireEvent.pointerDown(pressed);
      fireEvent.contextMenu(pressed);
    }
    expect(await shown()).toEqual({ hidden: [RIGHT_PIN, LEFT_PIN], selected: [] });
  });

  test('where the server forbids the tree, nothing lights up and its key shows only the top node', async () => {
    const { meshOf, over, renderer, press } = await showViewer({ noTreeAllowed: true });
    fireEvent.pointerMove(renderer.domElement, over(LEFT_PIN));
    await press('Q');
    expect([button('assemblyTree'), hexOf(meshOf(LEFT_PIN))]).toEqual([null, '333333']);
    expect(screen.getByRole('treeitem').textContent).toContain('root');
  });

  test('marks where others point for a while, and passes over what it cannot read', async () => {
    const { shell } = await showViewer();
    const markers = () => [
      ...document.querySelectorAll<HTMLElement>('.pulsatingPointer, .reactPulsatingPointer'),
    ];
    shell.broadcasts.send('pointer:point', { percentX: 50, percentY: 25, color: { r: 1, g: 2, b: 3, a: 1 } });
    for (const pointer of [{ x: 0.5, y: 0.5, color: 'red' }, { x: 'far', y: 0, color: 'red' }, null]) {
      act(() => shell.broadcasts.send('conference:point', { pointer }));
    }
    expect(markers().map(({ style }) => [style.left, style.top].map(Number.parseFloat))).toEqual([
      [expect.closeTo(innerWidth / 2 - 0.075 * innerHeight), expect.closeTo(0.175 * innerHeight)],
      [expect.closeTo(innerWidth / 2 - 0.06 * innerHeight), expect.closeTo(0.44 * innerHeight)],
    ]);
    await passes(1500);
    expect(markers()).toEqual([]);
  });
});
