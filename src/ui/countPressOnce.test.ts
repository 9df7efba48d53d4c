// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { countPressOnce } from './countPressOnce.ts';

countPressOnce(document);

type Press = [name: string, pointerType: string, detail: number, at?: { x?: number; time?: number }];

it.each<[what: string, presses: Press[], heard: string]>([
  [
    'a double click whose entry has gone',
    [
      ['one', 'mouse', 1],
      ['two', 'mouse', 2],
    ],
    'one',
  ],
  [
    'a third click, which is meant',
    [
      ['one', 'mouse', 1],
      ['two', 'mouse', 2],
      ['two', 'mouse', 3],
    ],
    'one two',
  ],
  [
    'a double click on what stays',
    [
      ['one', 'mouse', 1],
      ['one', 'mouse', 2],
    ],
    'one one',
  ],
  [
    'two single clicks',
    [
      ['one', 'mouse', 1],
      ['two', 'mouse', 1],
    ],
    'one two',
  ],
  ['a double click that began in another frame', [['two', 'mouse', 2]], ''],
  [
    'a double tap whose entry has gone',
    [
      ['one', 'touch', 1],
      ['two', 'touch', 1, { time: 200 }],
    ],
    'one',
  ],
  [
    'two taps beside each other',
    [
      ['one', 'touch', 1],
      ['two', 'touch', 1, { time: 200, x: 48 }],
    ],
    'one two',
  ],
  [
    'two taps after each other',
    [
      ['one', 'touch', 1],
      ['two', 'touch', 1, { time: 600 }],
    ],
    'one two',
  ],
])('%s', (_what, presses, heard) => {
  document.body.innerHTML = '<p></p><button>one</button><button>two</button>';
  const hear = vi.fn<(name: string | null) => void>();
  const press = (target: Element, pointerType: string, detail: number, { x = 0, time = 0 } = {}) => {
    const common = { bubbles: true, cancelable: true, clientX: x };
    const down = Object.assign(new MouseEvent('pointerdown', common), { pointerType });
    Object.defineProperty(down, 'timeStamp', { value: time });
    target.dispatchEvent(down);
    target.dispatchEvent(new MouseEvent('click', { ...common, detail }));
  };
  const buttons = [...document.querySelectorAll('button')];
  for (const button of buttons) button.addEventListener('click', () => hear(button.textContent));
  // What was pressed before lies elsewhere.
  press(document.querySelector('p')!, 'touch', 1, { x: 500, time: -5000 });
  for (const [name, ...how] of presses)
    press(
      buttons.find(({ textContent }) => textContent === name)!,
      ...how,
    );
  expect(hear.mock.calls.join(' ')).toBe(heard);
});
