// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import type { WhiteboardShape } from '../../../../protocol/whiteboard.ts';
import { UNZOOMED } from '../../collaboration/zoom/zoomEngine.ts';
import { DEFAULTS } from '../messages.ts';
import { createPainter } from './painter.ts';
import { drawShapes } from './shapes.ts';

const word = (text: string): WhiteboardShape => ({ formName: 'text', ...DEFAULTS.text, text });

/** A context that knows only which words stand on its canvas, and notes each that is written. */
function contextOf(canvas: HTMLElement, written: string[]) {
  const doings: Record<string | symbol, unknown> = {
    drawImage: (source: HTMLElement) => (canvas.textContent = source.textContent),
    fillText: (text: string) => (written.push(text), canvas.append(text)),
    measureText: () => ({ width: 0 }),
  };
  return new Proxy(doings, { get: (_, name) => doings[name] ?? (() => {}) }) as never;
}

test('a shape that arrives during a drag stands under the preview, and no move draws finished shapes again', () => {
  const written: string[] = [];
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(function (this: HTMLElement) {
    return contextOf(this, written);
  });
  const canvas = document.createElement('canvas');
  const { fit, paint } = createPainter(canvas, new Image(), { width: 1280, height: 960 });
  const [own, received] = [word('A'), word('B')];
  function shown(shapes: WhiteboardShape[], sketch?: WhiteboardShape) {
    paint({ shapes, view: UNZOOMED, sketch });
    return canvas.textContent;
  }
  fit();

  expect(shown([own], word('1'))).toBe('A1');
  expect(shown([own, received], word('2'))).toBe('AB2');
  expect(shown([own, received], word('3'))).toBe('AB3');
  expect(written.join('')).toBe('A1B23');
  expect(shown([own])).toBe('A');
});

test.each([
  ['in the middle', 50, 640, 496],
  ['at the left and upper edge', 1, 200, 48],
  ['at the right and lower edge', 99, 1080, 944],
])('all letters of a text that was put %s are on the board', (_, percent, x, y) => {
  const fillText = vi.fn();
  const doings: Record<string | symbol, unknown> = { fillText, measureText: () => ({ width: 400 }) };
  const context = new Proxy(doings, { get: (_, name) => doings[name] ?? (() => {}) });
  const text = { ...word('Seal'), percentX: percent, percentY: percent, percentFontSize: 5 };
  drawShapes(context as never, [text], { width: 1280, height: 960 });
  expect(fillText).toHaveBeenCalledWith('Seal', x, y);
});
