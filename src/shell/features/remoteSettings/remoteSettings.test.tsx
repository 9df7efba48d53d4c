// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, within } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { testShell } from '../../testing.tsx';
import { reportMedia } from '../call/testing.ts';
import { createRemoteSettings } from './remoteSettings.ts';
import RemoteSettings from './RemoteSettings.tsx';
import { BOTH_KINDS } from './rules.ts';

const ERIK = { id: 'erik@example.com', name: 'Erik' };
const LEA = { id: 'lea@example.com', name: 'Lea' };
const CAMERA = { deviceId: 'c2', label: 'Second camera' };
const OWN_CAMERA = { deviceId: 'c1', label: 'First camera' };
const WISH = { action: 'SETREMOTEDEVICES', devices: { selectedCamera: CAMERA } };

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

async function inCall(role: 'sender' | 'watcher') {
  const { shell, enterCall, receive, sent, show } = await testShell({ page: 'conference' });
  await enterCall('c1');
  const remote = shell.service(createRemoteSettings);
  const me = shell.callControl.getCurrentUserOrId();
  reportMedia(shell, role === 'sender' ? { sender: me.id, video: { isSending: true } } : { sender: ERIK.id });
  const broadcast = vi.spyOn(shell.broadcasts, 'send');
  sent.length = 0;

  const hear = (body: unknown, from = ERIK) =>
    act(async () => {
      receive('callControl:callMessage', {
        from,
        callID: 'c1',
        method: 'MESSAGE',
        module: 'remoteSettings',
        body,
      });
    });
  return {
    shell,
    remote,
    hear,
    receive,
    me,
    open: () => show(<RemoteSettings locals={{}} close={() => {}} cancel={() => {}} />),
    isGranted: (assignee = me) => hear({ action: 'PERMISSIONS', devices: BOTH_KINDS, assignee }),
    /** The bodies that went out since the last look. */
    said: () => sent.splice(0).map(([, message]) => fieldsOf(message).body),
    raised: () =>
      broadcast.mock.calls.map(([name]) => name).filter((name) => name.startsWith('remoteSettings')),
  };
}

const press = (name: RegExp, role = 'button') => fireEvent.click(screen.getByRole(role, { name }));

test('who has agreed in the conference screen is not asked again here, until they take it back', async () => {
  const { remote, hear, said, raised } = await inCall('sender');
  const ask = (action: string) => hear({ action, devices: BOTH_KINDS, assignee: ERIK });
  remote.noteGrant({ id: ERIK.id, isGranted: true });
  await ask('CHECKPERMISSIONS');
  await ask('PERMISSIONREQUEST');
  const yes = { action: 'PERMISSIONS', devices: BOTH_KINDS, assignee: ERIK };
  expect([said(), raised()]).toEqual([[yes, yes], ['remoteSettings:granted']]);

  remote.noteGrant({ id: ERIK.id, isGranted: false });
  expect(said()).toEqual([{ ...yes, devices: [], assignee: { id: ERIK.id } }]);
  await ask('CHECKPERMISSIONS');
  await ask('PERMISSIONREQUEST');
  expect([said(), raised().at(-1)]).toEqual([[], 'remoteSettings:showPermissionRequest']);
});

test('who sends no picture answers no request, whatever they granted before', async () => {
  const { shell, remote, hear, said, raised } = await inCall('sender');
  remote.acceptPermissions(BOTH_KINDS, ERIK);
  reportMedia(shell, { sender: '', video: { isSending: false } });
  said();
  for (const action of [
    'GETSENDERQUALITY',
    'GETSENDERDEVICES',
    'PERMISSIONREQUEST',
    'CHECKPERMISSIONS',
    'REMOTESNAPSHOT',
  ]) {
    await hear({ action, devices: BOTH_KINDS });
  }
  await hear({ action: 'SETREMOTEQUALITY', quality: { id: 'GPRS' } });
  await hear(WISH);
  expect([said(), raised()]).toEqual([[], []]);
});

test('devices are shown and changed only for the member who was granted both, and only in this call', async () => {
  const { remote, hear, said, raised } = await inCall('sender');
  async function isRefused(member: typeof ERIK) {
    said();
    await hear({ action: 'GETSENDERDEVICES' }, member);
    await hear({ action: 'CHECKPERMISSIONS', devices: BOTH_KINDS, assignee: ERIK }, member);
    await hear(WISH, member);
    expect([said(), raised()]).toEqual([[], []]);
  }
  remote.acceptPermissions(['camera'], ERIK);
  await isRefused(ERIK);
  remote.acceptPermissions(BOTH_KINDS, ERIK);
  await isRefused(LEA);
  remote.clearPermissions();
  await isRefused(ERIK);

  remote.acceptPermissions(BOTH_KINDS, ERIK);
  await hear(WISH);
  expect(raised()).toEqual(['remoteSettings:changeCamera', 'remoteSettings:changeMicrophone']);
  expect(said()).toMatchObject([
    { action: 'PERMISSIONS', devices: BOTH_KINDS, assignee: ERIK },
    {
      action: 'SENDERDEVICES',
      devices: { selectedMicrophone: { deviceId: 'NOTCONNECTED' } },
      muted: { camera: false, microphone: true },
    },
  ]);
});

test('malformed messages change nothing', async () => {
  const { hear, said, raised } = await inCall('sender');
  for (const body of [
    null,
    'GETSENDERQUALITY',
    { action: 'constructor' },
    { action: 'PERMISSIONREQUEST', devices: 7 },
  ]) {
    await hear(body);
  }
  expect([said(), raised()]).toEqual([[], []]);
});

test('a cancelled snapshot is told once, and only to who asked last', async () => {
  const { remote, hear, raised } = await inCall('watcher');
  remote.triggerRemoteSnapshot();
  await hear({ action: 'REMOTESNAPSHOT' }, LEA);
  await hear({ action: 'CANCELREMOTESNAPSHOT' });
  expect(raised()).toEqual([]);

  remote.triggerRemoteSnapshot();
  await hear({ action: 'CANCELREMOTESNAPSHOT' });
  await hear({ action: 'CANCELREMOTESNAPSHOT' });
  expect(raised()).toEqual(['remoteSettings:cancelRemoteSnapshot']);
});

test("the dialog offers a phone's sides once access is granted to this client, until another takes over", async () => {
  const { shell, remote, hear, open, isGranted, said } = await inCall('watcher');
  const asksForAccess = () => screen.queryByRole('button', { name: /requestPermissions/ }) !== null;
  open();
  press(/setDevices/, 'tab');
  await isGranted(LEA);
  expect(asksForAccess()).toBe(true);

  await isGranted();
  const devices = {
    isUsingFacingMode: true,
    selectedFacingMode: 'environment',
    audioInputDevices: [
      null,
      3,
      { deviceId: 'm1', label: 'Mikrofon' },
      { deviceId: 'NOMICROPHONE', label: 'Kein Mikrofon' },
      { deviceId: 'NOTCONNECTED', label: 'Disconnected from Audio-Session' },
    ],
  };
  await hear({ action: 'SENDERDEVICES', devices });
  const microphones = screen.getByRole('combobox', { name: /microphone$/ });
  expect(
    within(microphones)
      .getAllByRole('option')
      .map(({ textContent }) => textContent),
  ).toEqual([
    'Mikrofon',
    'dialog.selectCamera.option.noMicrophone',
    'dialog.selectCamera.option.notConnected',
  ]);
  fireEvent.change(screen.getByRole('combobox', { name: /camera$/ }), { target: { value: 'user' } });
  press(/saveChanges/);
  expect(said().at(-1)).toEqual({
    action: 'SETREMOTEDEVICES',
    devices: { isUsingFacingMode: true, selectedFacingMode: 'user' },
  });

  // "No camera" is in force until a side is chosen over it.
  const none = { deviceId: 'NOCAMERA', label: 'Keine Kamera' };
  await hear({ action: 'SENDERDEVICES', devices: { ...devices, selectedCamera: none } });
  press(/saveChanges/);
  expect(said().at(-1)).toMatchObject({ devices: { selectedCamera: none } });
  await hear({ action: 'SENDERDEVICES', devices: { ...devices, selectedCamera: none } });
  fireEvent.change(screen.getByRole('combobox', { name: /camera$/ }), { target: { value: 'environment' } });
  press(/saveChanges/);
  expect(said().at(-1)).toMatchObject({ devices: { selectedCamera: { deviceId: 'environment' } } });

  await hear({ action: 'CAMERACLAIMED' }, LEA);
  said();
  remote.getSenderDevices();
  expect([asksForAccess(), said()]).toEqual([true, []]);

  await isGranted();
  reportMedia(shell, { sender: LEA.id });
  expect(asksForAccess()).toBe(true);
});

test('who has agreed, left the call and come back can be asked again', async () => {
  const { hear, open, isGranted, receive, me } = await inCall('watcher');
  const isAskable = () => screen.queryByRole('button', { name: /requestPermissions/ }) !== null;
  const leave = (participants: object[]) =>
    act(async () => {
      const goodbye = { method: 'BYE', module: 'conference', body: { participants } };
      receive('callControl:callMessage', { from: LEA, callID: 'c1', ...goodbye });
    });
  open();
  press(/setDevices/, 'tab');
  await isGranted();
  await hear({ action: 'SENDERDEVICES', devices: {} });
  await leave([me, ERIK]);
  expect(isAskable()).toBe(false);
  await leave([me]);
  expect(isAskable()).toBe(true);
});

test('whoever may ask reads when nobody shows a picture, and so nobody sees the question', async () => {
  const { open, shell } = await inCall('watcher');
  const shown = () => screen.getByRole('status').textContent.split('.').at(-1);
  open();
  press(/setDevices/, 'tab');
  await act(async () => reportMedia(shell, { sender: '' }));
  expect(shown()).toBe('noSender');
  await act(async () => reportMedia(shell, { sender: '', isPaused: true }));
  expect(shown()).toBe('');
});

test('an answer that comes late takes no choice back that is not applied yet', async () => {
  const { hear, open, isGranted, said } = await inCall('watcher');
  const answer = (selectedCamera: object) => ({
    action: 'SENDERDEVICES',
    devices: { selectedCamera, videoInputDevices: [OWN_CAMERA, CAMERA] },
  });
  const cameras = () => screen.getByRole<HTMLSelectElement>('combobox', { name: /camera$/ });
  const choose = (value: string) => fireEvent.change(cameras(), { target: { value } });
  open();
  await hear({ action: 'SENDERQUALITY', quality: 'LTE' });
  fireEvent.change(screen.getByRole('combobox'), { target: { value: 'BEST' } });
  await hear({ action: 'SENDERQUALITY', quality: 'LTE' });
  press(/saveChanges/);
  expect(said().at(-1)).toMatchObject({ action: 'SETREMOTEQUALITY', quality: { id: 'BEST' } });

  press(/setDevices/, 'tab');
  await isGranted();
  await hear(answer(OWN_CAMERA));
  choose(CAMERA.deviceId);
  await hear(answer(OWN_CAMERA));
  press(/saveChanges/);
  expect(said().at(-1)).toMatchObject({ devices: { selectedCamera: CAMERA } });
  // Chosen again before the sender has answered.
  choose(OWN_CAMERA.deviceId);
  await hear(answer(CAMERA));
  press(/saveChanges/);
  expect(said().at(-1)).toMatchObject({ devices: { selectedCamera: OWN_CAMERA } });
  // Applied by now: what the sender says holds again.
  await hear(answer(CAMERA));
  expect(cameras().value).toBe(CAMERA.deviceId);
});

test('a sender who does not answer can be asked again', async () => {
  const { hear, open, said } = await inCall('watcher');
  vi.useFakeTimers();
  open();
  press(/refresh/);
  expect(said()).toEqual([{ action: 'GETSENDERQUALITY' }]);

  await act(() => vi.advanceTimersByTimeAsync(6000));
  expect(screen.getByRole('alert').textContent).toContain('noAnswer');
  press(/refresh/);
  expect(said()).toEqual([{ action: 'GETSENDERQUALITY' }]);
  await hear({ action: 'SENDERQUALITY', quality: 'LTE' });
  expect(screen.getByRole<HTMLSelectElement>('combobox').value).toBe('LTE');
  expect(screen.queryByRole('alert')).toBeNull();
});

test('whose camera is missing can be given another one, though nobody shows a picture', async () => {
  const { shell, hear, open, said } = await inCall('watcher');
  vi.useFakeTimers();
  reportMedia(shell, { sender: '' });
  open();
  expect(said()).toContainEqual({ action: 'GETSENDERQUALITY' });
  await act(() => vi.advanceTimersByTimeAsync(6000));
  expect(screen.getByRole('alert').textContent).toContain('noSender');
  await hear({ action: 'SENDERQUALITY', quality: 'LTE' });
  press(/setDevices/, 'tab');
  press(/requestPermissions/);
  expect(said()).toContainEqual({ action: 'PERMISSIONREQUEST', devices: BOTH_KINDS });
});

test('what is chosen stays chosen while the picture comes and goes', async () => {
  const { shell, hear, isGranted, open } = await inCall('watcher');
  const microphones = () => screen.getByRole<HTMLSelectElement>('combobox', { name: /microphone$/ });
  reportMedia(shell, { sender: '' });
  open();
  await hear({ action: 'SENDERQUALITY', quality: 'LTE' });
  press(/setDevices/, 'tab');
  await isGranted();
  await hear({ action: 'SENDERDEVICES', devices: { audioInputDevices: [OWN_CAMERA, CAMERA] } });
  fireEvent.change(microphones(), { target: { value: CAMERA.deviceId } });
  for (const sender of [ERIK.id, '', ERIK.id]) {
    await act(async () => reportMedia(shell, { sender }));
    expect(microphones().value).toBe(CAMERA.deviceId);
  }
});
