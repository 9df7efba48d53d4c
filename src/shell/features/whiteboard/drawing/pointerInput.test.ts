// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import type { Gestures } from './gestures.ts';
import { listenToPointers } from './pointerInput.ts';

type Press = [place: 'picture' | 'edge', pointerType: string, time: number];

test.each<[string, Press[], heard: string[]]>([
  ['a finger beside the picture holds the phone', [['edge', 'touch', 0]], []],
  [
    'one that follows later draws',
    [
      ['edge', 'touch', 0],
      ['picture', 'touch', 1000],
    ],
    ['picture'],
  ],
  [
    'two that come together move the view, also when one lies beside',
    [
      ['edge', 'touch', 0],
      ['picture', 'touch', 100],
    ],
    ['edge', 'picture'],
  ],
  [
    'whichever is first',
    [
      ['picture', 'touch', 0],
      ['edge', 'touch', 100],
    ],
    ['picture', 'edge'],
  ],
  ['a mouse beside the picture does nothing', [['edge', 'mouse', 0]], []],
])('%s', (_, presses, heard) => {
  document.body.innerHTML = '<div class="whiteboard-dialog-content"><canvas></canvas></div>';
  const picture = document.querySelector('canvas')!;
  picture.setPointerCapture = () => {};
  const press = vi.fn<Gestures['press']>();
  const life = new AbortController();
  onTestFinished(() => life.abort());
  listenToPointers(picture, { press } as unknown as Gestures, { width: 100, height: 100 }, life.signal);
  for (const [pointerId, [place, pointerType, time]] of presses.entries()) {
    const event = new PointerEvent('pointerdown', { bubbles: true, pointerId, pointerType, button: 0 });
    Object.defineProperty(event, 'timeStamp', { value: time });
    (place === 'picture' ? picture : picture.parentElement!).dispatchEvent(event);
  }
  expect(press.mock.calls.map(([{ isBeside }]) => (isBeside ? 'edge' : 'picture'))).toEqual(heard);
});
