import { expect, it, vi } from 'vitest';

import { adjustCamera } from './camera.ts';
import type { SessionInputs } from './steps.ts';

const inputs = (video: object) =>
  ({ liveState: { video }, settings: { availableDevices: {} } }) as unknown as SessionInputs;

it.each([
  ['goes out with the picture', { send: false }, 1],
  ['outlasts a lost line', { send: false, isDecoupled: true }, 0],
])("a phone's light %s", (_, video, switchedOff) => {
  const sendOwnAction = vi.fn();
  adjustCamera({
    former: inputs({ send: true }),
    next: inputs(video),
    host: { isAndroid: true },
    sendOwnAction,
  });
  expect(sendOwnAction).toHaveBeenCalledTimes(switchedOff);
});
