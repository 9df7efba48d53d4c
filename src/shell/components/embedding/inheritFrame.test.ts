// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest';

import { bequeathFrame, inheritFrame } from './inheritFrame.ts';

/** Two pages follow each other in one drawing; the second shows `path`. */
function followWith(path: string) {
  const [former, next] = [document.createElement('main'), document.createElement('main')];
  // This stands in for a real frame, which this DOM would try to load.
  const frame = document.createElement('div') as unknown as HTMLIFrameElement;
  frame.setAttribute('name', 'rc-frame');
  former.append(frame);
  document.body.replaceChildren(former);
  bequeathFrame(frame);
  former.replaceWith(next);
  return { frame, inherited: inheritFrame(next, path) };
}

afterEach(() => Reflect.deleteProperty(Element.prototype, 'moveBefore'));

test.each([
  ['/join/c1/i1', true],
  ['/conference', true],
  ['/instructions', false],
])('before %s the app of the former page goes on: %s', async (path, goesOn) => {
  Element.prototype.moveBefore = Element.prototype.insertBefore;
  const { frame, inherited } = followWith(path);
  expect(inherited).toBe(goesOn ? frame : null);
  await Promise.resolve();
  expect(frame.isConnected).toBe(goesOn);
});

test('a browser that would load the frame anew starts a new one', () => {
  const { frame, inherited } = followWith('/conference');
  expect(inherited).toBeNull();
  expect(frame.isConnected).toBe(false);
});
