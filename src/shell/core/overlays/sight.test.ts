import { expect, test } from 'vitest';

import { fateOf, sightOf, type Asking, type Kind, type Layout } from './sight.ts';

const dialog = (kind: Kind, wish?: Layout, multiple = true) => ({ options: { kind, multiple }, wish });

const tool = dialog('sharedTool', 'both', false);
const toolAlone = dialog('sharedTool', undefined, false);
const leftTool = dialog('sharedTool', 'conference', false);
const largeTool = dialog('sharedTool', 'dialog', false);
const ring = dialog('mustAnswer');
const files = dialog('own');
const model = dialog('ownWork');

type Open = ReturnType<typeof dialog>;

test.each<[string, Open[], Asking | undefined, front: Open | undefined, isPageCovered: boolean]>([
  ['a tool', [tool], undefined, tool, true],
  ['a tool that was left for the call', [leftTool], undefined, undefined, false],
  ['a tool and a question', [tool], 'question', undefined, false],
  ['a tool and a waiting guest', [tool], 'request', undefined, false],
  ['the own files and a question', [files], 'question', undefined, false],
  ['the own files and a waiting guest', [files], 'request', files, true],
  ['a ringing call and a question', [ring], 'question', ring, true],
  ['a tool that opens while a call rings', [ring, tool], undefined, ring, true],
  ['a call that rings above a tool', [tool, ring], undefined, ring, true],
])('on a phone, %s', (_, open, asking, front, isPageCovered) => {
  expect(sightOf({ open, asking, isSmall: true })).toMatchObject({ front, isPageCovered });
});

test.each<[string, Open[], Asking | undefined, front: Open | undefined, isPageCovered: boolean]>([
  ['a tool stands beside the call', [tool], undefined, tool, false],
  ['a large one makes room for a question', [largeTool], 'question', largeTool, false],
  ['a large one has the whole screen', [largeTool], undefined, largeTool, true],
  [
    'one that shares the screen with nobody does so with a question',
    [toolAlone],
    'question',
    toolAlone,
    false,
  ],
  ['so do the own files', [files], 'question', files, false],
  ['a guest can wait for the own files', [files], 'request', files, true],
  ['one above a 3D model has the whole screen', [model, tool], undefined, tool, true],
  ['one that opens while a call rings waits', [ring, tool], undefined, ring, true],
])('on a desk, %s', (_, open, asking, front, isPageCovered) => {
  expect(sightOf({ open, asking, isSmall: false })).toMatchObject({ front, isPageCovered });
});

test.each([
  ['page', 'stays', 'closes', 'goes aside', 'closes', 'goes aside'],
  ['panelOfCall', 'stays', 'stays', 'stays', 'closes', 'goes aside'],
  ['dialog', 'stays', 'closes', 'stays', 'closes', 'goes aside'],
] as const)(
  'when a %s comes, a question %s, a tool %s, own work %s, a list %s, a begun form %s',
  (coming, ...fates) => {
    const kinds = ['mustAnswer', 'sharedTool', 'ownWork', 'own', 'own'] as const;
    expect(kinds.map((kind, place) => fateOf(kind, place === 4, coming))).toEqual(fates);
  },
);
