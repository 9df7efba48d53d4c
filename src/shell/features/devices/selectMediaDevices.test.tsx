// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import SelectMediaDevices from './SelectMediaDevices.tsx';

afterEach(cleanup);

test.each([
  ['of a call goes with it', true, 0],
  ['of the start stays when a call ends, for the start would fail', false, 1],
])('the choice of devices %s', async (_, isInCall, left) => {
  const { shell, show, enterCall, receive } = await testShell({ features: ['conference'] });
  show(<DialogHost />);
  if (isInCall) await enterCall('c');
  await act(async () => {
    shell.dialogs.show(SelectMediaDevices, {}, { plain: true, outlastsOthers: true }).catch(() => {});
  });
  await screen.findByText('feature.title.peripheral_settings', {}, { timeout: 20_000 });
  if (!isInCall) await enterCall('c');
  expect([shell.callControl.getCallID(), shell.dialogs.open.get().length]).toEqual(['c', 1]);
  await act(async () => receive('callControl:terminateCall', { callID: 'c' }));
  expect(shell.dialogs.open.get()).toHaveLength(left);
});
