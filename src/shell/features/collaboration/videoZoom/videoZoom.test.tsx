// @vitest-environment happy-dom
import { act, cleanup, fireEvent } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import type { Situation } from '../../../testing.tsx';
import { overVideo } from '../pointer/testing.ts';
import { videoSettings } from './rules.ts';
import { VideoZoom } from './VideoZoom.tsx';

afterEach(cleanup);

async function magnified(situation?: Situation) {
  const member = await overVideo(situation);
  const { container, unmount } = member.show(<VideoZoom local={null} remote={member.video} />);
  const canvas = container.querySelector('canvas')!;
  act(() => member.shell.broadcasts.send('sessionControl:videoConnected'));
  const finger = (pointerId: number, clientX: number, pointerType = 'touch') => ({
    pointerId,
    pointerType,
    clientX,
    clientY: 300,
  });
  return {
    ...member,
    canvas,
    unmount,
    finger,
    /** Zooms in by one, about the picture's centre. */
    zoomIn: () =>
      fireEvent(canvas, Object.assign(new Event('wheel'), { deltaY: -400 / 3, clientX: 400, clientY: 300 })),
    zoom() {
      vi.advanceTimersToNextTimer();
      return member.pen.setTransform.mock.lastCall?.[0];
    },
  };
}

test('it lies on the picture, not on the bars beside it, and draws at least 60 frames a second until it goes', async () => {
  const { canvas, pen, unmount } = await magnified();
  expect(canvas.style.cssText).toBe('left: 0px; top: 100px; width: 800px; height: 400px;');
  vi.advanceTimersByTime(1000);
  unmount();
  vi.advanceTimersByTime(1000);
  expect(pen.drawImage.mock.calls.length).toBeGreaterThanOrEqual(60);
  expect(pen.drawImage.mock.calls.length).toBeLessThan(70);
});

test('the iOS app does without it', async () => {
  const { zoom } = await magnified({ platform: { iOSApp: true } });
  expect(zoom()).toBeUndefined();
});

test.each([
  { type: 'mouse', isZoomed: false, slid: 8, spots: [0.26] },
  { type: 'touch', isZoomed: false, slid: 8, spots: [] },
  { type: 'touch', isZoomed: false, slid: 4, spots: [0.255] },
  { type: 'mouse', isZoomed: true, slid: 10, spots: [] },
  { type: 'mouse', isZoomed: true, slid: 2, spots: [0.375] },
])(
  'a $type that slides $slid px (zoomed: $isZoomed) points at $spots',
  async ({ type, isZoomed, slid, spots }) => {
    const { canvas, finger, points, zoomIn } = await magnified();
    if (isZoomed) zoomIn();
    fireEvent.pointerDown(canvas, finger(1, 200, type));
    fireEvent.pointerMove(canvas, finger(1, 200 + slid, type));
    fireEvent.pointerUp(canvas, finger(1, 200 + slid, type));
    expect(points()).toMatchObject(
      spots.map((x) => ({ body: { pointerData: { percentX: expect.closeTo(x, 3), percentY: 0.5 } } })),
    );
  },
);

test('a pinch zooms and points at nothing; a whiteboard takes the zoom back', async () => {
  const { canvas, finger, points, shell, zoom } = await magnified();
  fireEvent.pointerDown(canvas, finger(1, 300));
  fireEvent.pointerDown(canvas, finger(2, 400));
  fireEvent.pointerMove(canvas, finger(2, 600));
  fireEvent.pointerUp(canvas, finger(2, 600));
  fireEvent.pointerUp(canvas, finger(1, 300));
  expect([zoom(), points()]).toEqual([4, []]);
  shell.broadcasts.send('callControl:START:whiteboard');
  expect(zoom()).toBe(1);
});

test('a received point lies on its spot of the zoomed picture, and shows in the overview', async () => {
  const { hearPoint, nextCircles, zoomIn } = await magnified();
  zoomIn();
  hearPoint({ percentX: 0.375, percentY: 0.5 });
  expect(nextCircles()).toEqual([
    [200, 200],
    [734, 364],
  ]);
});

test.each([
  [{ width: 640, height: 480, frameRate: 50 }, undefined, { width: 640, height: 480, frameRate: 50 }],
  [{ width: 640, height: 480 }, false, { width: 480, height: 640, frameRate: 60 }],
  [{}, true, { width: 200, height: 100, frameRate: 60 }],
])('a track of %j, held in landscape: %s', (track, isLandscape, settings) => {
  expect(videoSettings(track, { width: 100, height: 200 }, isLandscape)).toEqual(settings);
});
