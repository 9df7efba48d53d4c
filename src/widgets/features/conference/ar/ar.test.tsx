// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';

import type { ArConfig, ArState } from '../../../../protocol/ar.ts';
import type { Participant } from '../../../../protocol/conference.ts';
import { createConference } from '../conference.ts';
import { connected, member, showPart } from '../controls/testing.tsx';
import { createArActions } from './arActions.ts';
import ArFlagsPanel from './ArFlagsPanel.tsx';
import { arSlice } from './arSlice.ts';
import { startAr } from './startAr.ts';
import { getArDeviceConfig } from './startConfiguration.ts';

afterEach(() => vi.useRealTimers());

const { live } = member('Eve');
const sending = (name: string, isConnected = false) =>
  member(name, { live: { ...live, video: { ...live.video, send: true, isConnected } } });

const inAr = (...participants: Participant[]) => ({
  activeArea: { participants, features: [{ name: 'ar', mode: 'interactive' as const }] },
});

const fsInformation = {
  fsHostName: 'media',
  userName: 'a,v',
  password: 'p,q',
  sipPort: 443,
  turnServers: [{ URL: 'turn:relay:3478', USER: 'u', PASSWORD: 'w' }],
  stunServers: [{}],
  excludedCodecs: ['H264'],
};

async function setUp(part = <></>) {
  const shown = await showPart(part, connected(sending('Eve', true)));
  const { widgets, shell, server, deliver } = shown;
  widgets.service(createArActions);
  shell.send('communication:data', { fsInformation });
  deliver('feature_response', { feature: 'ar', data: { arStateID: 'room' } });
  server.heard.length = 0;
  const send = (event: string, payload: object) => act(() => server.send(`arState:${event}`, payload));
  return {
    ...shown,
    send,
    held: () => arSlice.of(widgets.widgetsStore.getState()),
    tell: (id: string, state: Partial<ArState> = {}) =>
      send('state-complete', { version: 3, state: { activeParticipant: { id }, status: 'off', ...state } }),
    toShell: () => shell.heard.filter(({ eventName }) => eventName.startsWith('ar:')),
  };
}

it('applies the next version, asks for the whole state after a gap, and keeps its room through it', async () => {
  const { server, send, tell, held, toShell } = await setUp();
  const partial = (version: number, valueNew: string) =>
    send('state-partial', { version, stateUpdates: [{ path: 'flags.0.label', valueNew }] });
  tell('eve', { flags: [{ id: 1, label: 'Old' }] });
  partial(4, 'New');
  partial(6, 'Lost');
  expect(held()).toMatchObject({ version: 4, flags: [{ id: 1, label: 'New' }] });
  expect(server.heard).toMatchObject([['arState:request-state-complete', { roomID: 'room' }]]);
  expect(toShell()).toMatchObject([
    { content: { version: 4, state: { version: 3, flags: [{ label: 'New' }] } } },
  ]);
});

it('sends a change of a flag again that a dead line has swallowed, until somebody has changed the flag', async () => {
  const { widgets, server, send, tell } = await setUp();
  const { sendARAction } = widgets.service(createArActions);
  const flags = ['Valve', 'Pump', 'Seal'].map((label, index) => ({ id: index + 1, label }));
  const [valve, pump, seal] = flags;
  tell('carl', { flags });
  const rename = { name: 'update_flag_label', params: { id: 1, label: 'Tap' }, destination: 'me' } as const;
  sendARAction(rename);
  for (const id of [2, 3]) sendARAction({ name: 'delete_flag', params: { id }, destination: 'me' });
  const repeated = (...now: object[]) => {
    server.heard.length = 0;
    tell('carl', { flags: now as typeof flags });
    return server.heard.map(([, { action }]) => action);
  };
  expect(repeated(valve!, { ...pump, label: 'Pump 7' }, seal!)).toMatchObject([
    rename,
    { params: { id: 3 } },
  ]);
  send('state-partial', {
    version: 4,
    stateUpdates: [{ path: 'flags', valueNew: [{ id: 1, label: 'Tap' }] }],
  });
  expect(repeated(valve!)).toEqual([]);
});

it.each([
  ['started_ar', 'eve', []],
  ['started_ar', 'carl', ['ar:stop-ar']],
  ['stopped_ar', 'eve', ['ar:stop-ar']],
])('on %s while %s runs the view tells the shell %j', async (name, id, events) => {
  const { send, tell, toShell } = await setUp();
  tell(id);
  send('action-response', { name, params: {} });
  expect(toShell().map(({ eventName }) => eventName)).toEqual(events);
});

const config: ArConfig = {
  ios: { default: { BITRATE: 1 }, '16.5': { default: { BITRATE: 2 }, iphone14: { BITRATE: 3 } } },
};

it.each([
  [config, '16.5.1', 'iphone14', { BITRATE: 3 }],
  [config, '16.5', 'iphone9', { BITRATE: 2 }],
  [config, '16', 'iphone14', { BITRATE: 1 }],
  [{}, '16.5', 'iphone14', {}],
  [undefined, '16.5', 'iphone14', { EXCLUDED_CODECS: ['H264'] }],
])('from %j chooses for system %s on %s', async (held, version, model, settings) => {
  const { widgetsStore } = (await setUp()).widgets;
  widgetsStore.dispatch(arSlice.action('AR_UPDATE_CONFIG', held));
  const device = { getOSVersion: () => version, getIphoneHardwareVersion: () => model };
  expect(getArDeviceConfig(widgetsStore.getState(), device)).toEqual(settings);
});

it('starts the view only when the server has named this member and the own sessions are gone', async () => {
  const { widgets, update, tell, sent, toShell } = await setUp();
  vi.useFakeTimers();
  startAr(widgets);
  expect(sent()).toMatchObject([
    ['unmute_session', 'me', { content: 'stream', codecs: ['VP8', 'VP9'] }],
    ['unmuted_session', 'me', {}],
    ['feature', 'me', { feature: 'ar', data: { activeParticipant: { id: 'eve' } } }],
  ]);
  tell('eve');
  vi.advanceTimersByTime(3000);
  expect([sent(), toShell()]).toEqual([[], []]);

  update(inAr(sending('Eve')));
  vi.runAllTimers();
  expect(sent().map(([name]) => name)).toEqual(['start_ar', 'updated_session', 'updated_session']);
  expect(toShell()[0]?.content).toMatchObject({
    Freeswitch: { Hostname: 'media', Username: 'a,v', Password: 'p,q', Port: 443 },
    TurnServers: [{ Hostname: 'turn:relay', Port: '3478', Username: 'u', Password: 'w' }],
    StunServers: [{ Hostname: '', Port: '' }],
  });
});

it.each([
  ['closes the feature after ten seconds', false, ['stop_ar', 'feature']],
  ['ends with the hang-up', true, []],
])('a start that hangs %s', async (_, isHangingUp, actions) => {
  const { widgets, sent, held } = await setUp();
  vi.useFakeTimers();
  startAr(widgets);
  if (isHangingUp) widgets.service(createConference).hangupConference();
  sent();
  vi.advanceTimersByTime(10_000);
  expect(sent().map(([name]) => name)).toEqual(actions);
  expect(held().isStartingAR).toBe(false);
});

const showing = (name: string, content: 'camera' | 'screen', muted = false) =>
  member(name, { live: { ...live, video: { ...live.video, send: true, content, muted } } });

it.each([
  ['a camera that was on', showing('Eve', 'camera'), sending('Eve'), ['unmute_session', 'stop_ar']],
  ['no camera that was off', showing('Eve', 'camera', true), sending('Eve'), ['stop_ar']],
  ['no camera for a screen', showing('Eve', 'screen'), sending('Eve'), ['stop_ar']],
  ['no picture that another has taken', showing('Eve', 'camera'), member('Eve'), ['stop_ar']],
])('the end of the view gives back %s', async (_, before, after, actions) => {
  const { widgets, shell, update, sent } = await setUp();
  vi.useFakeTimers();
  update(connected(before));
  startAr(widgets);
  update(inAr(after));
  sent();
  shell.send('angular:ar:action', { name: 'stop_ar', params: {}, destination: 'me' });
  expect(sent().map(([name]) => name)).toEqual(actions);
});

it("renames a flag only on confirming, and gives way to another's label", async () => {
  const { tell, sent } = await setUp(<ArFlagsPanel />);
  const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));
  tell('carl', { flags: [{ id: 1, label: 'Old' }] });
  await press('Rename flag 1');
  await userEvent.keyboard(' typed');
  await press('Cancel');
  await press('Rename flag 1');
  await userEvent.keyboard(' typed');
  tell('carl', { flags: [{ id: 1, label: 'Theirs' }] });
  await userEvent.keyboard('!{Enter}');
  await press('Delete flag 1');
  expect(sent()).toEqual([
    ['update_flag_label', 'me', { id: 1, label: 'Theirs!' }],
    ['delete_flag', 'me', { id: 1 }],
  ]);
  expect(screen.getByRole('listitem').textContent).toContain('1 - Theirs');
});

it('stops a view whose end was missed while the line was lost', async () => {
  const { tell, update, held, toShell } = await setUp();
  tell('eve');
  update(connected(member('Eve')));
  expect([toShell(), held().activeParticipant]).toMatchObject([[{ eventName: 'ar:stop-ar' }], {}]);
});

it('stops the own view when the open panel sees another member send', async () => {
  const { tell, update, sent } = await setUp(<ArFlagsPanel />);
  tell('eve');
  expect(sent()).toEqual([]);
  update(inAr(member('Eve'), sending('Carl')));
  expect(sent()).toEqual([['stop_ar', 'me', {}]]);
});
