// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';

import { DialogHost } from '../../frame/hosts/DialogHost.tsx';
import { testShell } from '../../testing.tsx';
import SelectMediaDevices from './SelectMediaDevices.tsx';

afterEach(cleanup);

async function setUp() {
  const scene = await testShell({ features: ['conference'] });
  const { dialogs } = scene.shell;
  scene.show(<DialogHost />);
  const open = async () => {
    const answer = dialogs.show(SelectMediaDevices, {}, { plain: true, outlastsOthers: true });
    await screen.findByText('feature.title.peripheral_settings', {}, { timeout: 20_000 });
    return { answer };
  };
  return { ...scene, open };
}

test('the choice of devices of a call goes with it', async () => {
  const { open, enterCall, receive } = await setUp();
  await enterCall('c');
  const { answer } = await open();
  const end = expect(answer).rejects.toBeUndefined();
  await act(async () => receive('callControl:terminateCall', { callID: 'c' }));
  await end;
});

test.each([
  ['call that somebody has accepted', false],
  ['expert who has entered the number', true],
])('the choice of devices at the start holds up no %s', async (_, isByNumber) => {
  const { shell, open, enterCall, receive } = await setUp();
  shell.storage.states.appReady = false;
  const { answer } = await open();
  if (isByNumber)
    await act(async () =>
      receive('callControl:serviceSessionRequested', { callID: 'c', defaultInvitationID: 'i' }),
    );
  else await enterCall('c');
  expect(await answer).toHaveProperty('cameraChanged');
});
