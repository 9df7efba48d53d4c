import { expect, onTestFinished, test, vi } from 'vitest';

import { phonePermissions, type PermissionPlugins } from './phonePermissions.ts';

function phone(refused: string) {
  const answer = vi.fn((names: string | string[], done: (answer: { hasPermission: boolean }) => void) =>
    done({ hasPermission: ![names].flat().includes(refused) }),
  );
  const request = vi.fn(answer.getMockImplementation());
  const plugins: PermissionPlugins = {
    permissions: {
      CAMERA: 'camera',
      BLUETOOTH: 'bluetooth',
      checkPermission: answer,
      requestPermissions: request,
    },
  };
  return { plugins, request, permissions: phonePermissions(plugins)! };
}

test.each([
  ['nothing', true, 0],
  ['bluetooth', true, 1],
  ['camera', false, 1],
])('with %s refused the app may go on: %s, after %i questions', async (refused, mayGoOn, questions) => {
  const { permissions, request } = phone(refused);
  expect([await permissions.areGranted(), await permissions.areGranted()]).toEqual([mayGoOn, mayGoOn]);
  expect(request).toHaveBeenCalledTimes(questions);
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
