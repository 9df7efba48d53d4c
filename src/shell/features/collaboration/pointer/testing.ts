import { onTestFinished, vi } from 'vitest';

import { testShell, type Situation } from '../../../testing.tsx';
import plugin from '../plugin.ts';

/** A member of a call whose picture of 800 x 400 plays in an element of 800 x 600, and what canvases draw over it. */
export async function overVideo(situation: Situation = {}) {
  const test = await testShell({ plugins: [plugin], features: ['conference'], ...situation });
  await test.enterCall('call');
  test.shell.callControl.setRole('receiver');
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks());

  const pen = {
    arc: vi.fn<CanvasPath['arc']>(),
    drawImage: vi.fn<() => void>(),
    setTransform: vi.fn<(zoom: number) => void>(),
    fillStyle: '',
  };
  const context = new Proxy(pen, { get: (known, name) => Reflect.get(known, name) ?? (() => {}) });
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'getBoundingClientRect').mockReturnValue(
    new DOMRect(0, 100, 800, 400),
  );

  const video = document.createElement('video');
  const track = { getSettings: () => ({ width: 800, height: 400, frameRate: 30 }) };
  const srcObject = Object.assign(new MediaStream(), { getVideoTracks: () => [track] });
  const facts = {
    videoWidth: 800,
    videoHeight: 400,
    clientWidth: 800,
    clientHeight: 600,
    paused: false,
    srcObject,
  };
  for (const [name, value] of Object.entries(facts)) Object.defineProperty(video, name, { value });
  video.getBoundingClientRect = () => new DOMRect(0, 0, 800, 600);

  const from = { id: 'other', name: 'Other' };
  return {
    ...test,
    video,
    pen,
    hearPoint(pointerData: object) {
      const body = { message: 'POINT', pointerData };
      test.receive('callControl:callMessage', {
        from,
        callID: 'call',
        method: 'MESSAGE',
        module: 'pointer',
        body,
      });
    },
    points: () =>
      test.sent.filter(([name]) => name === 'callControl:broadcastCallMessage').map(([, message]) => message),
    /** The centres of the circles in the next frame. */
    nextCircles() {
      pen.arc.mockClear();
      vi.advanceTimersToNextTimer();
      return pen.arc.mock.calls.map(([x, y]) => [x, y]);
    },
  };
}
