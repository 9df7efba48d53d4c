import { expect, test } from 'vitest';

import type { CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { captureLive, captureStart, droppedParts } from './capture.ts';
import { readCommand } from './commands.ts';
import { toggleOf } from './selection.ts';
import {
  after,
  at,
  explode,
  fade,
  hide,
  label,
  modelOf,
  REDO,
  select,
  sightOf,
  stroke,
  TURN,
  UNDO,
} from './testing.ts';
import type { ViewerState } from './viewerState.ts';

const capturer = { model: modelOf(), camera: { cameraPos: at(5), targetPos: at(1) }, ownUserId: 'owner' };
const sent = (name: 'getSceneState' | 'getStartParams', state: object) =>
  readCommand(name, JSON.parse(JSON.stringify(state)));
const live = (state: ViewerState) => sent('getSceneState', captureLive(state, capturer));
const scene = (state: ViewerState) => sent('getStartParams', captureStart(state, capturer));

const WORK: CadViewerCommand[] = [
  ...stroke(1),
  hide(4),
  label(1),
  TURN,
  fade(0.3),
  explode(4),
  select(3),
  select(3),
  toggleOf([2], true),
  ...stroke(2, 'bob'),
  UNDO,
];

test('a state travels in the form that every client knows', () => {
  expect(captureLive(after(WORK), capturer)).toEqual({
    removedMultiMeshes: [false],
    removedMeshes: [4],
    selectedMultiMeshes: [true],
    selectedMeshes: [2],
    explosionVariables: {
      explosionSlideMax: 14,
      explosionVals: [0, 4],
      explosionObjs: [null, 2],
      lastExplosion: -1,
      explosionSlider: 4,
    },
    opacityVariables: { opacitySlider: 0.3, opacityCustomObjs: [3], lastOpacity: -1 },
    camTar: { command: 'camera', cameraPos: at(5), targetPos: at(1) },
    visibleAnnotations: [
      expect.objectContaining({ parentMeshId: 1, parentPos: at(7), userId: 'owner', visible: true }),
      expect.objectContaining({ parentMeshId: 2, userId: 'bob', visible: false }),
    ],
    visibleTexts: [
      expect.objectContaining({ text: 'On 1', camPos: at(4), originPos: at(1), scale: at(2, 1, 1) }),
    ],
    rotationState: at(1),
    command: 'getSceneState',
    undoRedoChain: [
      [{ number: 0, type: 'annotation' }],
      [{ number: 4, type: 'mesh' }],
      [{ number: 'label On 1', type: 'text' }],
      [{ number: 1, type: 'annotation' }],
    ],
    undoRedoPointer: 3,
  });
});

test('who is given the state, once or again, sees the same and goes on the same', () => {
  const owner = after(WORK);
  const late = after([live(owner)]);
  const early = after([live(owner), live(owner)], after([hide(0), ...stroke(3), ...WORK]));
  const onwards = [REDO, { command: 'removeSceneElement' } as const, UNDO, UNDO, UNDO, UNDO];
  for (let count = 0; count <= onwards.length; count++) {
    const next = (member: ViewerState) => sightOf(after(onwards.slice(0, count), member));
    expect([next(late), next(early)]).toEqual([next(owner), next(owner)]);
  }
});

test('a stroke that is being drawn outlives a state, for its author too', () => {
  const [begins, ends] = stroke(1, 'bob');
  const state = live(after([begins]));
  expect(sightOf(after([state, ends])).strokes).toEqual([[1, 2]]);
  expect(sightOf(after([begins, ends, state])).strokes).toEqual([[1, 2]]);
});

test('steps whose parts this model lacks are passed over', () => {
  const state = live(after([hide(0), hide(4), ...stroke(4), label(4), ...stroke(1)]));
  const smaller = modelOf([0, 1]);
  const sight = (...commands: CadViewerCommand[]) => sightOf(after([state, ...commands], undefined, smaller));
  expect(sight()).toMatchObject({ hidden: [0], strokes: [[1, 2]], labels: [] });
  expect(sight(UNDO, UNDO)).toMatchObject({ hidden: [], strokes: [] });
  expect(sight(UNDO, UNDO, REDO, REDO)).toEqual(sight());
});

test('a scene opens as it was left, with nothing to undo, and keeps its marks through the resets', () => {
  const left = after(WORK);
  const opened = after([scene(left)]);
  expect(sightOf(after([UNDO, REDO, { command: 'resetMarkings' }], opened))).toEqual(sightOf(left));

  const worked = after([hide(0), TURN, fade(1), ...stroke(3), label(3)], opened);
  const reset = after([{ command: 'resetAll' }], worked);
  expect(sightOf(reset)).toEqual(sightOf(left));
  const { strokes, labels } = sightOf(worked);
  expect(sightOf(after([UNDO], reset))).toMatchObject({ hidden: [4, 0], strokes, labels });
});

test('a scene drops the parts that are hidden or faded out, but not the centre of its explosion', () => {
  expect(droppedParts(after([select(1), hide(0, 1), explode(5)]), modelOf())).toEqual([0]);
  expect(droppedParts(after([hide(4, 0), select(1, 2), fade(0), select(2)]), modelOf())).toEqual([4, 0, 3]);
});
