import { expect, onTestFinished, test, vi } from 'vitest';

import { phonePermissions, type PermissionPlugins } from './phonePermissions.ts';

function phone(refused: string, version = '14') {
  const answer = vi.fn((names: string | string[], done: (answer: { hasPermission: boolean }) => void) =>
    done({ hasPermission: ![names].flat().includes(refused) }),
  );
  const request = vi.fn(answer.getMockImplementation());
  const plugins: PermissionPlugins = {
    permissions: {
      CAMERA: 'camera',
      BLUETOOTH: 'bluetooth',
      WAKE_LOCK: 'wake',
      READ_EXTERNAL_STORAGE: 'files',
      checkPermission: answer,
      requestPermissions: request,
    },
  };
  return { plugins, request, permissions: phonePermissions(plugins, version)! };
}

test.each([
  ['nothing', '14', true, 0],
  ['bluetooth', '14', true, 1],
  ['wake', '14', true, 1],
  ['files', '14', true, 0],
  ['files', '12', true, 1],
  ['camera', '14', false, 1],
])('with %s refused on Android %s the app may go on: %s, after %i questions', async (...phoneAndOutcome) => {
  const [refused, version, mayGoOn, questions] = phoneAndOutcome;
  const { permissions, request } = phone(refused, version);
  expect([await permissions.areGranted(), await permissions.areGranted()]).toEqual([mayGoOn, mayGoOn]);
  expect(request).toHaveBeenCalledTimes(questions);
});

test('a plugin that does not answer is asked all the same, and does not hold the start for ever', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { permissions, plugins, request } = phone('camera');
  plugins.permissions!.checkPermission = () => {};
  const granted = permissions.areGranted();
  await vi.advanceTimersByTimeAsync(6000);
  expect(await granted).toBe(true);
  expect(request).toHaveBeenCalledOnce();
});

test('the first refusal is told while the plugin is silent about the other permission', async () => {
  const { plugins } = phone('nothing');
  Object.assign(plugins.permissions!, { RECORD_AUDIO: 'sound' });
  // The first question is about all of them.
  plugins.permissions!.checkPermission = (names, done) => {
    if (names !== 'sound') done({ hasPermission: names !== 'camera' });
  };
  const late = new Promise((resolve) => setTimeout(resolve, 1000, 'late'));
  expect(await Promise.race([phonePermissions(plugins, '14')!.areGranted(), late])).toBe(false);
});

test('the settings open as soon as their plugin has loaded', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { permissions, plugins } = phone('camera');
  permissions.openSettings();
  const open = vi.fn();
  plugins.settings = { open };
  await vi.runAllTimersAsync();
  expect(open.mock.calls.map(([page]) => page)).toEqual(['application_details']);
});
