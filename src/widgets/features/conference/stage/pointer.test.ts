// @vitest-environment happy-dom
import { createElement } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import { moveByArrow } from '../../../../shared/moveByArrow.ts';
import { connected, member, showPart, towards } from '../controls/testing.tsx';
import { pictureBox, spotAt } from './pictureGeometry.ts';
import { createPointing } from './pointer.ts';
import { usePicture } from './usePicture.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it.each([
  ['the bar above a wide picture', [0, 0, 400, 300], 16 / 9, [200, 30], undefined],
  ['the top edge of that picture', [0, 0, 400, 300], 16 / 9, [200, 37.5], { x: 0.5, y: 0 }],
  ['the bar beside an upright picture', [0, 0, 400, 300], 1 / 2, [120, 150], undefined],
  ['the corner of that picture', [0, 0, 400, 300], 1 / 2, [275, 300], { x: 1, y: 1 }],
  ['a picture that is zoomed and moved', [-50, -300, 800, 600], 4 / 3, [50, 0], { x: 0.125, y: 0.5 }],
  ['a picture without a size', [0, 0, 400, 300], Number.NaN, [200, 150], undefined],
] as const)('knows a click on %s', (_, [left, top, width, height], ratio, [clientX, clientY], spot) => {
  const picture = pictureBox({ left, top, width, height }, ratio);
  expect(picture && spotAt(picture, { clientX, clientY })).toEqual(spot);
});

it("finds the picture in a browser on iOS, where the shell's own video stays empty", async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (iPhone) Mobile Safari');
  const sizes = { videoWidth: 4, videoHeight: 3, clientWidth: 400, clientHeight: 400 };
  const own = { current: document.createElement('video') };
  for (const [name, value] of Object.entries(sizes)) Object.defineProperty(own.current, name, { value });
  const Stage = () => createElement('video', { id: 'iosrtc-video', title: JSON.stringify(usePicture(own)) });
  await showPart(createElement(Stage));
  const picture = { left: 0, top: 50, width: 400, height: 300 };
  expect(document.querySelector('video')?.title).toBe(JSON.stringify(picture));
});

it('moves the cross by arrows, in small steps with Shift, and never off the picture', () => {
  const walk = ['ArrowRight', 'ArrowUp', 'ArrowUp'].reduce((spot, key) => moveByArrow(spot, key, false)!, {
    x: 0.5,
    y: 0.05,
  });
  expect(walk).toEqual({ x: 0.54, y: 0 });
  expect(moveByArrow({ x: 0, y: 0 }, 'ArrowDown', true)).toEqual({ x: 0, y: 0.005 });
  expect(moveByArrow({ x: 0, y: 0 }, 'Tab', false)).toBeUndefined();
});

async function point(skills = {}) {
  const shown = await showPart(null, connected(member('Eve', { skills })));
  const { points, pointAt } = shown.widgets.service(createPointing);
  return { ...shown, pointAt, drawn: () => points.get().map(({ x }) => x) };
}

it('draws the own point once, and none for a member who may not point', async () => {
  const allowed = await point({ pointer: towards('me') });
  allowed.pointAt({ x: 0.25, y: 0.5 });
  const params = { x: 0.25, y: 0.5, color: '#000000', uuid: expect.any(String) };
  expect(allowed.sent()).toEqual([['pointer', 'me', params]]);
  allowed.deliver('pointer', { ...params, uuid: 'echo', originId: 'eve' });
  expect(allowed.drawn()).toEqual([0.25]);

  const restricted = await point();
  restricted.pointAt({ x: 0.25, y: 0.5 });
  expect([restricted.sent(), restricted.drawn()]).toEqual([[], []]);
});

it('points at nothing while the line is lost: the others would see it later, on another picture', async () => {
  const { drawn, pointAt, sent, server } = await point({ pointer: towards('me') });
  server.socket.connected = false;
  pointAt({ x: 0.25, y: 0.5 });
  expect([sent(), drawn()]).toEqual([[], []]);
});

it("keeps the others' points for a second, and drops those beside the picture", async () => {
  const { deliver, drawn, shell } = await point();
  vi.useFakeTimers();
  const arrives = (x: unknown) =>
    deliver('pointer', { x, y: 0, color: 'red', uuid: `${x}`, originId: 'carl' });
  for (const x of [0.1, 1.01, -1, '0.5', null]) arrives(x);
  vi.advanceTimersByTime(999);
  shell.send('conference:show-point', { pointer: { x: 0.2, y: 0, color: 'red' } });
  expect(drawn()).toEqual([0.1, 0.2]);
  vi.advanceTimersByTime(1);
  arrives(0.3);
  expect(drawn()).toEqual([0.2, 0.3]);
});
