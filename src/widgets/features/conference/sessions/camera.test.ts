/*
 * Checks when adjustCamera switches off a phone's light as sending ends; no stream is passed, so
 * quality plays no part.
 */
import { expect, it, vi } from 'vitest';

import { adjustCamera } from './camera.ts';
import type { SessionInputs } from './steps.ts';

const inputs = (isSender: boolean, video: object = {}) =>
  ({ liveState: { video }, isSender, settings: { availableDevices: {} } }) as unknown as SessionInputs;

/**
 * The line is gone but the member still counts as the sender, and that is what decides about the
 * light.
 */
const LOST = inputs(true, { send: false, isDecoupled: true });

it.each([
  ['goes out with the picture', inputs(true, { send: true }), inputs(false), 1],
  ['outlasts a lost line', inputs(true, { send: true }), LOST, 0],
  ['goes out if another member has taken over while the line was lost', LOST, inputs(false), 1],
])("a phone's light %s", (_, former, next, switchedOff) => {
  const sendOwnAction = vi.fn();
  adjustCamera({ former, next, host: { isAndroid: true }, sendOwnAction });
  expect(sendOwnAction).toHaveBeenCalledTimes(switchedOff);
});
