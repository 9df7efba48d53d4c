// @vitest-environment happy-dom
import { cleanup, fireEvent } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { Pointer } from './Pointer.tsx';
import { createPointer } from './pointerService.ts';
import { overVideo } from './testing.ts';

afterEach(cleanup);

async function pointerView(hasVideo = true) {
  const member = await overVideo();
  const { container } = member.show(<Pointer local={null} remote={hasVideo ? member.video : null} />);
  return { ...member, canvas: container.querySelector('canvas')! };
}

test.each([
  [0.5, [[800, 400]]],
  [50, [[800, 400]]],
  [1, [[1600, 800]]],
  ['0.5', []],
])('a received value of %j draws rings at %j', async (value, circles) => {
  const { hearPoint, nextCircles } = await pointerView();
  hearPoint({ percentX: value, percentY: value });
  expect(nextCircles()).toEqual(circles);
});

test('a point is dropped while there is no picture', async () => {
  const { hearPoint, nextCircles } = await pointerView(false);
  hearPoint({ percentX: 0.5, percentY: 0.5 });
  expect(nextCircles()).toEqual([]);
});

test('an own tap is sent once and rings for 35 frames', async () => {
  const { canvas, pen, points } = await pointerView();
  fireEvent.pointerUp(canvas, { clientX: 200, clientY: 300 });
  const pointerData = { percentX: 0.25, percentY: 0.5, color: { r: 255, g: 0, b: 0, a: 1 } };
  expect(points()).toMatchObject([
    {
      module: 'pointer',
      method: 'MESSAGE',
      body: { message: 'POINT', pointerData, coordinates: pointerData },
    },
  ]);
  vi.advanceTimersByTime(5000);
  expect(pen.arc).toHaveBeenCalledTimes(35);
});

test('a member points in the colour of their place', async () => {
  const { shell, receive } = await overVideo({ user: { _id: 'me', email: 'me', role: 'expert' } });
  const participants = ['other', 'me'].map((id) => ({ id, name: id }));
  receive('callControl:userJoined', { callID: 'call', participants });
  expect(shell.service(createPointer).getPointerColor()).toEqual({ r: 32, g: 223, b: 223, a: 1 });
});
