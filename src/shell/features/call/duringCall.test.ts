// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import { TO_WIDGETS } from '../../../protocol/bridge.ts';
import type { LiveMedia } from '../../../protocol/conference.ts';
import type { ToShell } from '../../../protocol/contract.ts';
import { events } from '../../../shared/events.ts';
import { NO_CAMERA } from '../../core/devices/devices.ts';
import { fakeFrame, settle } from '../../core/fakes.ts';
import { BACK_BUTTON, type DialogOptions } from '../../core/overlays/dialogs.ts';
import { testShell } from '../../testing.tsx';
import { createRemoteSettings } from '../remoteSettings/remoteSettings.ts';
import { tellTrouble } from './deviceTroubles.ts';
import { hostConference } from './hostConference.ts';
import { reportMedia } from './testing.ts';

const ME = 'me@example.com';
const expert = { id: 'expert@example.com', name: 'Erin' };
const otherCamera = { deviceId: 'other', label: 'Other' };

/** With `sender` null the screen has not joined yet. */
async function inCall(sender: string | null = ME, options: Parameters<typeof testShell>[0] = {}) {
  const phone = events<{ backbutton: void }>();
  const { shell, enterCall, receive, said } = await testShell({
    ...options,
    page: 'conference',
    user: { email: ME, name: 'Me', role: 'technician' },
    host: {
      on: (name, listener, options) => void (name === 'backbutton' && phone.on(name, listener, options)),
    },
  });
  const { callControl, deviceSettings, rcMessenger } = shell;
  await enterCall('c1');
  const { frame, say } = fakeFrame();
  const screen = {
    send: <Name extends keyof ToShell>(name: Name, content: ToShell[Name]) => say(name, content),
  };
  vi.spyOn(deviceSettings, 'deviceList').mockResolvedValue({
    videoInputDevices: [],
    audioInputDevices: [],
    audioOutputDevices: [],
  });
  const toMembers = vi.spyOn(callControl, 'sendBroadcastCallMessage');
  const page = hostConference(shell, () => {}, new EventTarget());
  onTestFinished(page.leave);
  rcMessenger.register(frame);
  frame.contentDocument?.defaultView?.addEventListener(TO_WIDGETS, ({ detail }) => {
    if (detail.eventName === 'conference:hang-up')
      say('conference:react-conference-action', { callID: 'c1', action: { name: 'hang_up' } });
  });
  await settle();
  const toScreen = vi.spyOn(rcMessenger, 'send');

  function shows(who: string, content: LiveMedia['video']['content'] = 'camera') {
    const flow = {
      device: 'live' as const,
      isSending: who === ME,
      isReceiving: true,
      isConnected: true,
      content,
    };
    const torch = { isAvailable: false, isOn: false };
    screen.send('conference:live-media', {
      isJoined: true,
      isAlone: false,
      audio: flow,
      video: flow,
      sender: who,
      picture: 'camera',
      torch,
    });
  }
  if (sender !== null) shows(sender);

  return {
    shell,
    page,
    screen,
    said,
    receive,
    shows,
    toScreen,
    toMembers,
    pressBack: () => phone.send('backbutton'),
    actions: () =>
      toScreen.mock.calls.flatMap(([name, content]) =>
        name === 'angular:conference:action' ? [content] : [],
      ),
    hear: (body: unknown, from = expert) =>
      receive('callControl:callMessage', {
        from,
        callID: 'c1',
        method: 'MESSAGE',
        module: 'remoteSettings',
        body,
      }),
  };
}

test('who shows the picture is the sender, until another does', async () => {
  const { shell, shows } = await inCall(expert.id);
  const roles = [shell.callControl.getRole()];
  for (const sender of [ME, '', expert.id]) {
    shows(sender);
    roles.push(shell.callControl.getRole());
  }
  expect(roles).toEqual(['receiver', 'sender', 'sender', 'receiver']);
});

test.each([
  ['the sender', ME, ['mute_session']],
  ['a receiver', expert.id, []],
])('told to stop sending, %s does what is needed', async (_, sender, names) => {
  const { receive, actions } = await inCall(sender);
  receive('callControl:STOPSENDING', { content: 'camera' });
  expect(actions()).toMatchObject(names.map((name) => ({ name })));
});

test('whoever enters a call while another takes the stage only watches, and hears of no press that they never made', async () => {
  const { shell, receive, shows, said } = await inCall(null);
  shell.callControl.setRole('sender');
  shows('');
  receive('callControl:CLAIMANSWER', { allowed: false, content: 'camera', time: Date.now() });
  await settle();
  expect([shell.callControl.getRole(), said.mock.calls]).toEqual(['receiver', []]);
});

test('a camera that the server stopped cannot be switched on again at once', async () => {
  const { shell, receive, shows, actions } = await inCall();
  receive('callControl:STOPSENDING', { content: 'camera' });
  shows('');
  shell.callControl.toggleCamera();
  expect(actions()).toMatchObject([{ name: 'mute_session' }]);
});

test.each([
  ['a camera that it paused', ME, '', ['mute_session', 'unmute_session']],
  ['no camera that was off', '', '', []],
  ['no stage that another has taken', ME, expert.id, ['mute_session']],
])('a tool gives back %s', async (_, before, meanwhile, names) => {
  const { shell, shows, actions } = await inCall(before);
  shell.callControl.muteVideo();
  shows(meanwhile);
  shell.broadcasts.send('callControl:conferenceVisible', true);
  expect(actions()).toMatchObject(names.map((name) => ({ name })));
});

test('a shared screen goes to the conference, and is released when another takes over', async () => {
  const { shell, shows, toScreen } = await inCall('');
  const track = Object.assign(new EventTarget(), { stop: vi.fn() });
  const stream = Object.assign(new MediaStream(), {
    getTracks: () => [track],
    getVideoTracks: () => [track],
  });
  shell.sessionControl.switchContent('screen', stream);
  expect(toScreen).toHaveBeenLastCalledWith(
    'angular:conference:action',
    expect.objectContaining({ params: expect.objectContaining({ content: 'screen' }) }),
  );
  shows(ME, 'screen');
  expect(shell.callControl.isSharingScreen()).toBe(true);
  shows(expert.id);
  expect(track.stop).toHaveBeenCalled();
});

test('only who was granted access changes a device, and only for this call', async () => {
  const { shell, page, hear } = await inCall();
  const change = { action: 'SETREMOTEDEVICES', devices: { selectedCamera: otherCamera } };
  shell.service(createRemoteSettings).acceptPermissions(['camera', 'microphone'], expert);
  hear(change, { id: 'guest', name: 'Guest' });
  expect(shell.storage.getSelectedCamera()).toBe('');
  hear(change);
  expect(shell.storage.getSelectedCamera()).toEqual(otherCamera);
  page.leave();
  expect(shell.storage.getSelectedCamera()).toBe('');
});

test.each([
  [ME, { id: 'EDGE' }, 'EDGE'],
  [ME, { id: 'WARP' }, 'LTE'],
  [ME, null, 'LTE'],
  [expert.id, { id: 'EDGE' }, undefined],
])('while %s sends, the request for %j is answered with %s', async (sender, quality, answer) => {
  const { shell, hear, toMembers } = await inCall(sender);
  shell.qosProvider.setConnectionType('LTE');
  hear({ action: 'SETREMOTEQUALITY', quality });
  expect(toMembers.mock.lastCall?.[2]).toEqual(answer && { action: 'SENDERQUALITY', quality: answer });
});

test.each([
  ['photo.jpg', 1],
  ['../../users/me', 0],
  ['..', 0],
  ['a%2Fb', 0],
])('the whiteboard picture %s opens %i boards', async (image, count) => {
  const { shell, screen } = await inCall();
  const opened = vi.fn();
  shell.broadcasts.on('callControl:START:whiteboard:url', opened);
  const params = { feature: 'whiteboard', mode: 'spectator', data: { image } };
  screen.send('conference:react-conference-action', {
    callID: 'c1',
    action: { name: 'join_feature', params, destination: 'me' },
  });
  expect(opened).toHaveBeenCalledTimes(count);
  expect(shell.feature.getFeatureMode()).toBe('spectator');
});

test.each<[string, DialogOptions, boolean]>([
  ['a snapshot that stands above it', { kind: 'mustAnswer' }, false],
  ['no tool that makes room for it', {}, true],
])("while a question waits, the phone's Back closes %s", async (_, options, isOpen) => {
  const { shell, pressBack } = await inCall(ME, { platform: { isPhoneApp: true, android: true } });
  shell.dialogs.show(() => null, {}, options).catch(() => {});
  shell.dialogs.asking.set('question');
  pressBack();
  pressBack();
  expect(shell.dialogs.isOpen()).toBe(isOpen);
});

test("the phone's Back closes the chat at once, then a dialog, which learns why, and the call by two presses each", async () => {
  const { shell, pressBack } = await inCall();
  const { callControl, dialogs, panels } = shell;
  panels.toggle('chat');
  const reason = dialogs.show(() => null, {}).catch((error: unknown) => error);
  const seen = Array.from({ length: 5 }, () => {
    pressBack();
    return [panels.open.get(), dialogs.isOpen(), callControl.getCallID()];
  });
  expect(seen).toEqual([
    [null, true, 'c1'],
    [null, true, 'c1'],
    [null, false, 'c1'],
    [null, false, 'c1'],
    [null, false, ''],
  ]);
  expect(await reason).toBe(BACK_BUTTON);
});

test.each([
  ['a menu or a drawer', 'side-panel', 1],
  ["a window of the conference screen's", 'dialog-paper', 2],
])("the phone's Back closes %s before it ends the call: %#", async (_, kind, presses) => {
  const { shell, pressBack } = await inCall();
  document.body.innerHTML = `<div aria-modal="true" class="${kind}"><button data-way-out="true"></button></div>`;
  const above = document.body.firstElementChild!;
  above.firstElementChild!.addEventListener('click', () => above.remove());
  for (let press = 1; press <= presses; press++) {
    expect(above.isConnected).toBe(true);
    pressBack();
  }
  expect([above.isConnected, shell.callControl.getCallID()]).toEqual([false, 'c1']);
});

test("the phone's Back never ends the call when its first press was told to close a dialog, which somebody else closed", async () => {
  const { shell, pressBack } = await inCall();
  const { callControl, dialogs } = shell;
  dialogs.show(() => null, {}).catch(() => {});
  pressBack();
  dialogs.cancelAll();
  pressBack();
  expect(callControl.getCallID()).toBe('c1');
  pressBack();
  expect(callControl.getCallID()).toBe('');
});

test.each([
  ['a form that was begun', {}, true],
  ['what the others see, too,', { kind: 'sharedTool' }, false],
] as const)(
  "the phone's Back leaves %s by its close button, which asks first",
  async (_, options, hasBegun) => {
    const { shell, pressBack } = await inCall();
    const { dialogs } = shell;
    dialogs.show(() => null, {}, options).catch(() => {});
    document.body.innerHTML =
      '<div aria-modal="true" class="dialog-paper"><button data-way-out="true"></button></div>';
    const close = vi.spyOn(document.querySelector('button')!, 'click');
    dialogs.setBegun(dialogs.open.get()[0]!.id, hasBegun);
    pressBack();
    pressBack();
    expect([close.mock.calls.length, dialogs.isOpen()]).toEqual([1, true]);
  },
);

const phone = { android: true };
const board: DialogOptions = { kind: 'sharedTool' };
const notice: DialogOptions = { multiple: true, kind: 'mustAnswer' };

test("the phone's Back leads from a shared tool to the call, and leaves it to the others", async () => {
  const { shell, pressBack } = await inCall();
  const { dialogs } = shell;
  dialogs.show(() => null, {}, board).catch(() => {});
  dialogs.wish(dialogs.open.get()[0]!.id, 'both');
  pressBack();
  expect(dialogs.sight().front?.options).toEqual(board);
  pressBack();
  expect([dialogs.isOpen(), dialogs.sight().front]).toEqual([true, undefined]);
});

test.each<[string, object, boolean, DialogOptions[], number]>([
  ['a snapshot on a phone', phone, false, [{ kind: 'mustAnswer' }], 1],
  ['a notice above the board on a phone', phone, false, [board, notice], 1],
  ['a preview above the board', {}, false, [board, { multiple: true }], 0],
  ['the own files', {}, false, [{}], 0],
  ['the own files on a phone, and it can wait', phone, true, [{}], 0],
  ['the own files on a phone', phone, false, [{}], 0],
  ['the board', {}, false, [board], 0],
  ['the board on a phone, and it can wait', phone, true, [board], 0],
])('a question below %s is named only if it stays hidden', async (_, platform, canWait, open, count) => {
  const { shell, screen, said } = await inCall(ME, { platform });
  for (const options of open) shell.dialogs.show(() => null, {}, options).catch(() => {});
  if (open.includes(board)) shell.dialogs.wish(shell.dialogs.open.get()[0]!.id, 'both');
  screen.send('conference:question', { title: 'May Kim come in?', canWait });
  expect(said.mock.calls.filter(([{ text }]) => text === 'May Kim come in?')).toHaveLength(count);
});

test.each([
  [{ canWait: true }, null, 'request'],
  [{ canWait: true, isAside: true }, 'navigation', 'request'],
  [{ isAside: true }, 'navigation', undefined],
])('a guest’s question with %j leaves open: %s', async (how, panel, asking) => {
  const { shell, screen } = await inCall();
  const play = vi.spyOn(shell.sound, 'play');
  shell.panels.toggle('navigation');
  screen.send('conference:question', { title: 'May Kim come in?', ...how });
  expect([shell.panels.open.get(), shell.dialogs.asking.get()]).toEqual([panel, asking]);
  expect(play).toHaveBeenCalledWith('notification');
});

test('the end of the board leaves an announcement above it open', async () => {
  const { shell, screen } = await inCall();
  for (const options of [board, { multiple: true }])
    shell.dialogs.show(() => null, {}, options).catch(() => {});
  screen.send('conference:react-conference-action', {
    callID: 'c1',
    action: { name: 'join_feature', params: { feature: 'whiteboard', open: false }, destination: 'me' },
  });
  expect(shell.dialogs.open.get().map(({ options }) => options)).toEqual([{ multiple: true }]);
});

test('a torch that is not there is not reported as switched', async () => {
  const { hear, toMembers } = await inCall();
  hear({ action: 'toggleRemoteFlashLight' });
  expect(toMembers.mock.lastCall?.[2]).toEqual({
    action: 'remoteFlashlightToggleStatus',
    toggleSuccessful: false,
  });
});

test.each([
  ['shines', true, { toggleSuccessful: true, status: 'on' }],
  ['stays dark', false, { toggleSuccessful: false }],
])('the member who asked for the torch is told the truth when it %s', async (_, isOn, answer) => {
  const { shell, hear, actions, toMembers } = await inCall(ME, { platform: { isPhoneApp: true } });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  reportMedia(shell, { torch: { isAvailable: true, isOn: false } });
  hear({ action: 'toggleRemoteFlashLight' });
  expect(actions()).toMatchObject([{ name: 'flashlight', params: { on: true } }]);
  reportMedia(shell, { torch: { isAvailable: true, isOn } });
  await vi.advanceTimersByTimeAsync(3000);
  expect(toMembers.mock.lastCall?.[2]).toEqual({ action: 'remoteFlashlightToggleStatus', ...answer });
});

const BORROWED = ['conference:end-stream', 'conference:end-stream', 'settings:media-constraints'];
const side = (deviceId: string) => ({ type: 'video', content: 'camera', deviceId, label: '' }) as const;

test.each<[string, (call: Awaited<ReturnType<typeof inCall>>) => void, string[]]>([
  [
    'an unknown quality',
    ({ screen }) => screen.send('conference:change-quality', { qualityType: 'WARP' }),
    ['settings:media-constraints'],
  ],
  [
    'the camera that is on already',
    ({ screen }) => screen.send('conference:change-device', side('environment')),
    ['settings:media-constraints'],
  ],
  [
    'a quality from afar',
    ({ hear }) => hear({ action: 'SETREMOTEQUALITY', quality: { id: 'EDGE' } }),
    BORROWED,
  ],
  [
    'a camera from afar',
    ({ hear }) =>
      hear({ action: 'SETREMOTEDEVICES', devices: { isUsingFacingMode: true, selectedFacingMode: 'user' } }),
    BORROWED,
  ],
])('on Android the screen has its devices back after %s', async (_, ask, events) => {
  const call = await inCall(ME, { platform: { android: true } });
  call.shell.service(createRemoteSettings).acceptPermissions(['camera', 'microphone'], expert);
  call.toScreen.mockClear();
  ask(call);
  await vi.waitFor(() => expect(call.toScreen.mock.calls.map(([name]) => name)).toEqual(events));
});

test.each(['environment', 'user'])(
  'a phone without a camera opens the one that another chooses, for this call: %s',
  async (facingMode) => {
    const { shell, page, screen, toScreen } = await inCall(ME, { platform: { android: true } });
    vi.mocked(shell.deviceSettings.deviceList).mockRestore();
    shell.storage.data.selectedCamera = NO_CAMERA;
    screen.send('conference:change-device', side(facingMode));
    const video = { facingMode: { exact: facingMode } };
    await vi.waitFor(() =>
      expect(toScreen.mock.lastCall).toMatchObject([
        'settings:media-constraints',
        { mediaConstraints: { video: { video } } },
      ]),
    );
    page.leave();
    expect(shell.storage.getSelectedCamera()).toEqual(NO_CAMERA);
  },
);

test("a phone's camera stays off when another chooses only its microphone", async () => {
  const { shell, hear, toScreen } = await inCall(ME, { platform: { android: true } });
  shell.service(createRemoteSettings).acceptPermissions(['camera', 'microphone'], expert);
  shell.storage.data.selectedCamera = NO_CAMERA;
  const side = { isUsingFacingMode: true, selectedFacingMode: 'environment' };
  hear({ action: 'SETREMOTEDEVICES', devices: { ...side, selectedMicrophone: { deviceId: 'm2' } } });
  await vi.waitFor(() => expect(toScreen.mock.lastCall?.[0]).toBe('settings:media-constraints'));
  expect(shell.storage.getSelectedCamera()).toEqual(NO_CAMERA);
});

test("the side that another chose is not the phone's own after its tab was closed", async () => {
  const { shell, screen } = await inCall(ME, { platform: { android: true } });
  screen.send('conference:change-device', { type: 'video', content: 'camera', deviceId: 'user', label: '' });
  expect(shell.facingMode.isFrontFacing()).toBe(true);
  window.dispatchEvent(new Event('pagehide'));
  expect(shell.facingMode.isFrontFacing()).toBe(false);
});

test.each([
  [true, ['conference:decouple-session', 'conference:couple-session']],
  [false, ['conference:decouple-session']],
])('a video in step gives the sound back only to who had it: %s', async (isConnected, requests) => {
  const { shell, toScreen } = await inCall();
  reportMedia(shell, { audio: { isConnected } });
  toScreen.mockClear();
  shell.broadcasts.send('conference:audio:reconnect', true);
  shell.broadcasts.send('VIDEO:DIALOG:REJECT', undefined);
  expect(toScreen.mock.calls.map(([name]) => name)).toEqual(requests);
});

test("a link's reference data go into the call once", async () => {
  const { shell, shows } = await inCall(null);
  const toAll = vi.spyOn(shell.callControl, 'sendCallMessage');
  shell.intent.getIntentState().params.refdata = 'order 7';
  for (const sender of [expert.id, '']) shows(sender);
  expect(toAll.mock.calls).toEqual([['conference', 'REFDATA', { refdata: 'order 7' }]]);
  expect(shell.intent.getIntentState().params.refdata).toBeNull();
});

test('the 3D viewer is asked for once, and only its end for everybody closes it here', async () => {
  const { shell, screen } = await inCall(expert.id, { features: ['CAD_VIEWER'] });
  const { broadcasts, callControl } = shell;
  const toMembers = vi.spyOn(callControl, 'sendLastingCallMessage');
  screen.send('feature:request-join-cad-viewer', {});
  screen.send('feature:request-join-cad-viewer', {});
  expect(toMembers.mock.calls).toEqual([
    ['cadViewer', 'MESSAGE', { message: 'ASKSENDERTOJOIN', id: ME, noId: false }],
  ]);
  broadcasts.send('cadViewer:started', {});
  broadcasts.send('cadViewer:stopped', { local: true });
  expect(callControl.getIsCadViewerOpen()).toBe(true);
  broadcasts.send('cadViewer:stopped', undefined);
  expect(callControl.getIsCadViewerOpen()).toBe(false);
});

test("the screen's problem report is sent with its comments", async () => {
  const { shell, screen } = await inCall();
  const send = vi.spyOn(shell.report, 'send').mockImplementation(vi.fn());
  screen.send('conference:receive_problem_report', 'No sound');
  expect(send).toHaveBeenCalledExactlyOnceWith('No sound');
});

test('the first speed test sets the quality also when it ends in a call', async () => {
  const { shell, toScreen } = await inCall();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  toScreen.mockClear();
  shell.socket.connected = true;
  void shell.qosProvider.performFullSpeedTest();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(toScreen.mock.calls).toMatchObject([['settings:media-constraints', { connectionQuality: 'EDGE' }]]);
});

test.each([
  ['the own one is back after the call', false, 'LTE'],
  ['one that the person saved later stays', true, 'UMTS'],
] as const)(
  'the quality that another member chose is in force during the call: %s',
  async (_, isSaved, after) => {
    const { shell, screen, page } = await inCall();
    const { broadcasts, qosProvider } = shell;
    qosProvider.setConnectionType('LTE');
    screen.send('conference:change-quality', { qualityType: 'EDGE' });
    screen.send('conference:change-quality', { qualityType: 'GPRS' });
    expect(qosProvider.getConnectionType()).toBe('GPRS');
    if (isSaved) {
      qosProvider.setConnectionType('UMTS');
      broadcasts.send('mediasettings:update', false);
    }
    page.hangUpCall();
    expect(qosProvider.getConnectionType()).toBe(after);
  },
);

test('the server hears once that this member waits for consents to record', async () => {
  const { shell, screen } = await inCall();
  const told = vi.spyOn(shell.socket, 'emit');
  for (const recordingRequest of ['own', 'own', undefined, 'others'] as const) {
    screen.send('conference:live-media', { ...shell.sessionControl.live.get(), recordingRequest });
  }
  const asked = told.mock.calls.filter(([name]) => name === 'callControl:updateRequestingRecording');
  expect(asked.map(([, content]) => content)).toEqual(
    [true, false].map((isRequestingRecording) => ({ callID: 'c1', isRequestingRecording })),
  );
});

test.each([
  [{ percentX: 0.5, percentY: 0.25 }, 'rgb(255, 0, 0)'],
  [{ percentX: 50, percentY: 25, color: { r: 0, g: 9, b: 0, a: 1 } }, 'rgb(0, 9, 0)'],
])(
  "what another client points at by a call message, %j, shows on the call's picture",
  async (point, color) => {
    const { shell, toScreen } = await inCall();
    shell.broadcasts.send('pointer:point', point);
    expect(toScreen).toHaveBeenLastCalledWith('conference:show-point', {
      pointer: { x: 0.5, y: 0.25, color },
    });
  },
);

test('what becomes of the picture is left to the conference screen, which says by whom', async () => {
  const { receive, said } = await inCall();
  const message = { from: expert, callID: 'c1', method: 'MESSAGE', module: 'conference' } as const;
  for (const body of ['cameraClaimed', 'INFOSENDERMUTED', 'INFOSCREENMUTED'])
    receive('callControl:callMessage', { ...message, body });
  expect(said.mock.calls).toEqual([]);
});

test('a lost line is told by the name of the member, and by the number of an unknown one', async () => {
  const { receive, said } = await inCall();
  receive('callControl:userJoined', { callID: 'c1', participants: [expert], ...expert });
  const lost = 'views.conference.notification.userDisconnected';
  for (const id of [expert.id, '42']) receive('callControl:userDisconnect', { id });
  expect(said.mock.calls.slice(-2).map(([{ text }]) => text)).toEqual([
    `Erin (expert@example.com) ${lost}`,
    `42 ${lost}`,
  ]);
});

test.each([
  ['refused', ['camera', 'microphone'], 'both.refused'],
  ['refused', ['camera'], 'camera.refused'],
  ['none', [], 'camera.missing'],
] as const)(
  'when the camera is %s, and the browser keeps %j from the call, it tells: %s',
  async (device, denied, told) => {
    const query = async ({ name }: { name: string }) => ({
      state: denied.some((one) => one === name) ? 'denied' : 'granted',
    });
    Object.defineProperty(navigator, 'permissions', { configurable: true, value: { query } });
    onTestFinished(() => void Reflect.deleteProperty(navigator, 'permissions'));
    const { shell, said } = await inCall();
    await tellTrouble(shell, { type: 'video', device });
    expect(said.mock.lastCall?.[0].text).toContain(`views.conference.devices.${told}`);
  },
);

test('whoever wears glasses reads of no page for the camera: they have none', async () => {
  const { shell, said } = await inCall(ME, { platform: { vuzix: true, android: true } });
  await tellTrouble(shell, { type: 'video', device: 'none' });
  expect(said.mock.lastCall?.[0].text).toBe('dialog.selectCamera.option.noCamera');
});
