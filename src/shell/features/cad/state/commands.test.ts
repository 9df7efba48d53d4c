import { expect, test } from 'vitest';

import type { CadCommandName, CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { readCommand } from './commands.ts';
import { toggleOf, treeCheckCommand, treeToggle } from './selection.ts';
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
import { existenceFlags, isMarkShown } from './viewerState.ts';

const HIDE_LAST = { command: 'removeSceneElement' } as const;
const SHOW_LAST = { command: 'addSceneElement' } as const;
const ISOLATE = { command: 'hideAllNonSelected' } as const;
const RESET_MARKS = { command: 'resetMarkings' } as const;
const RESET_ALL = { command: 'resetAll' } as const;
const flip = (showOnly = false, hideOnly = false) =>
  ({ command: 'showAllHidden', showOnly, hideOnly }) as const;
const show = (...meshNumbers: number[]) =>
  ({ command: 'treeShowObjects', meshNumbers, setMultiSelected: true }) as const;
const move = (spriteUUID: string) =>
  ({ command: 'moveText', userId: 'ann', spriteUUID, objectPosition: at(3) }) as const;
const [annBegins, annEnds] = stroke(1);
const [bobBegins, bobEnds] = stroke(2, 'bob');

test.each<[string, CadViewerCommand[], Partial<ReturnType<typeof sightOf>>]>([
  [
    'a second toggle deselects, and an unknown part is passed over',
    [select(1, 9, 2), select(1)],
    { selected: [2] },
  ],
  [
    'select all takes the visible parts of that shape or name',
    [hide(0), { ...select(1), selectAll: true }],
    { selected: [1, 2] },
  ],
  [
    'the last selected part is hidden, then the one before',
    [select(3, 1), HIDE_LAST, HIDE_LAST],
    { hidden: [1, 3], selected: [] },
  ],
  ['undo brings a part back unselected', [select(1), HIDE_LAST, UNDO], { hidden: [], selected: [] }],
  ['redo hides it again', [select(1), HIDE_LAST, UNDO, REDO, REDO], { hidden: [1] }],
  ['a new action ends the redo', [hide(1), UNDO, hide(2), REDO], { hidden: [2] }],
  ['an action that changes nothing is no step', [hide(1), hide(1), show(2), UNDO], { hidden: [] }],
  ['parts selected together are not hidden one by one', [toggleOf([1, 2], true), HIDE_LAST], { hidden: [] }],
  [
    'parts hidden together are not shown one by one',
    [select(1), ISOLATE, SHOW_LAST],
    { hidden: [0, 2, 3, 4] },
  ],
  ['but by one undo', [hide(4), select(1), ISOLATE, UNDO], { hidden: [4], selected: [1] }],
  [
    'toggling hides the visible selection and shows the hidden',
    [hide(1), select(1, 2), flip()],
    { hidden: [2], selected: [1] },
  ],
  ['or only shows', [hide(1), select(1, 2), flip(true)], { hidden: [], selected: [2, 1] }],
  ['or only hides', [hide(1), select(1, 2), flip(false, true)], { hidden: [1, 2], selected: [1] }],
  [
    'the slider spares selected and hidden parts',
    [hide(0), select(1), fade(0.3)],
    { opacities: ['hidden', 1, 0.3, 0.3, 0.3] },
  ],
  [
    'the tree shows a part in full, "show last" faded, and a deselected one stays in full',
    [hide(0, 1), select(2), fade(0.3), select(2), SHOW_LAST, show(0)],
    { opacities: [1, 0.3, 1, 0.3, 0.3] },
  ],
  [
    'a selection is the focus from its level on, and drops later ones',
    [explode(6), select(3), explode(4), select(1), explode(8)],
    {
      explosion: 8,
      focuses: [
        [0, null],
        [4, 1],
      ],
    },
  ],
  ['the fifth quarter turn is the first', [TURN, TURN, TURN, TURN, TURN], { turns: at(1) }],
  ['two members draw at once', [annBegins, bobBegins, annEnds, UNDO, bobEnds], { strokes: [[1, 2]] }],
  [
    'a stroke on an unknown part leaves the one before alone',
    [annBegins, ...stroke(9)],
    { strokes: [[1, 0]] },
  ],
  [
    'a label needs a text, a part and a name of its own',
    [label(1, ''), label(9), label(2), label(2)],
    { labels: [['On 2', 4]] },
  ],
  [
    'a label moves, and that is no step',
    [hide(0), label(1), move('label On 1'), move('other'), UNDO, REDO],
    { labels: [['On 1', 300]] },
  ],
  [
    'marks are reset together',
    [hide(0), ...stroke(1), label(2), RESET_MARKS],
    { hidden: [0], strokes: [], labels: [] },
  ],
  [
    'and come back together, but for one undone before',
    [...stroke(1), label(2), ...stroke(3), UNDO, RESET_MARKS, UNDO],
    { strokes: [[1, 2]], labels: [['On 2', 4]] },
  ],
  [
    'reset all leaves only the turn',
    [hide(0), explode(3), select(1), fade(0), TURN, ...stroke(1), label(2), RESET_ALL],
    sightOf(after([TURN])),
  ],
  ['and is one step', [hide(0), ...stroke(1), RESET_ALL, UNDO], { hidden: [0], strokes: [[1, 2]] }],
])('%s', (_, commands, sight) => {
  expect(sightOf(after(commands))).toMatchObject(sight);
});

test.each<[string, CadViewerCommand[], [canShow: boolean, canHide: boolean]]>([
  ['one by one', [select(1), HIDE_LAST, select(2)], [true, true]],
  ['hidden together', [select(1), ISOLATE], [false, true]],
  ['selected together', [hide(0), toggleOf([1, 2], true)], [true, false]],
])(
  'which of the two tools for the last part can be used with parts that were taken %s',
  (_, commands, tools) => {
    const flags = existenceFlags(after(commands), 5);
    expect([flags.lastRemovedExists, flags.lastSelectedExists]).toEqual(tools);
  },
);

test('marks fade out with their part, unless it is selected', () => {
  const state = after([...stroke(1), ...stroke(2), select(2), fade(0)]);
  expect(state.strokes.map((mark) => isMarkShown(state, mark))).toEqual([false, true]);
});

test('the explosion slider reaches ten beyond the last selection, and marks the levels on the way', () => {
  const state = after([explode(4), select(1), explode(8)]);
  expect(state.explosion).toMatchObject({ max: 14, ticks: [0, 4, 14] });
  expect(after([explode(2), { command: 'deselectAll' }], state).explosion).toMatchObject({
    max: 12,
    ticks: [0, 2, 12],
  });
});

const node = (meshNumbers: number[], selectAll = false) => ({
  meshNumbers,
  selectAll,
  peerMultiSelected: selectAll,
  isGroup: meshNumbers.length !== 1,
  ownTreeId: '1',
});

test.each([
  ['selects what is visible and not yet selected', [hide(0), select(1)], node([0, 1, 2, 2]), [2], true],
  ['then deselects what is visible', [hide(0), select(1, 2)], node([0, 1, 2]), [1, 2], false],
  ['takes hidden parts when there are no others', [hide(0, 1)], node([0, 1]), [0, 1], false],
  ['with the context action takes all that are alike', [select(1)], node([1], true), [0, 2], true],
])('a click in the tree %s', (_, before, action, parts, isFocused) => {
  expect(treeToggle(after(before), action, modelOf())).toEqual({ parts, isFocused });
});

test.each([
  ['hides a visible selection', [select(1)], [1], flip(false, true)],
  ['shows a hidden selection', [hide(1), select(1)], [1], flip(true, false)],
  ['hides alike parts that are not selected', [select(0)], [1], { ...hide(1, 2), setMultiSelected: true }],
  ['shows alike parts', [hide(0, 1, 3)], [1], show(0, 1)],
  ['leaves a group alone', [], [0, 1], undefined],
])("the context action on a node's check box %s", (_, before, parts, command) => {
  expect(treeCheckCommand(after(before), node(parts), modelOf())).toEqual(command);
});

test.each<[CadCommandName, object]>([
  ['onSliderOpacity', {}],
  ['onSliderOpacity', { value: 2 }],
  ['onSliderExplosion', { value: Number.POSITIVE_INFINITY }],
  ['onSliderExplosion', { value: 'far' }],
  ['treeHideObjects', { meshNumbers: '1', setMultiSelected: false }],
  ['treeHideObjects', { meshNumbers: [1] }],
  ['camera', { cameraPos: at(Number.NaN), targetPos: at(0) }],
  ['rotateScene', { axis: at(0.5) }],
  ['particle', { userId: 'ann', geometry: [at(1), null] }],
  ['ready', { userId: 'ann', width: 800, height: 0 }],
  ['getSenderState', { state: { removedMeshes: 3 } }],
])('%s is refused with %o', (name, fields) => {
  expect(() => readCommand(name, fields)).toThrow(TypeError);
});
