import { expect, test } from 'vitest';

import type { ConferenceState, SessionState } from '../../../../src/protocol/conference.ts';
import type { Sender } from '../../../core/presence.ts';
import type { StoredUser } from '../../../core/records.ts';
import type { StoredCall } from '../table.ts';
import { apply } from './actions.ts';
import { targetsOf } from './permissions.ts';
import { changeActive, newConference, newParticipant, participantIn, place } from './state.ts';

const EXPERT = 'expert@example.com';
const call: StoredCall = {
  _id: 'call',
  defaultInvitationID: 'invite',
  owner: { _id: 'expert', name: 'Erik', email: EXPERT },
  calledServiceID: '111111111',
  title: '',
  description: '',
  tags: [],
  createdAt: 0,
  participants: [],
};
const expert: Sender = { id: EXPERT, name: 'Erik', serviceId: '900000000', user: {} as StoredUser };
const customer: Sender = { id: '111111111', name: 'Kim', serviceId: '111111111' };
const guest: Sender = { id: '222222222', name: 'Robin', serviceId: '222222222' };

function act(
  state: ConferenceState,
  sender: Sender,
  name: string,
  params: Record<string, unknown> = {},
  destination: unknown = 'me',
) {
  return apply(state, name, {
    sender,
    params,
    targets: targetsOf(state, sender.id, name, destination),
    call,
    isAdmitted: sender !== guest,
    timestamp: '2026-01-01T00:00:00.000Z',
    entryID: 'entry',
  });
}

const join = (state: ConferenceState, sender: Sender, isVideoMuted: boolean) =>
  act(state, sender, 'join', { preferences: { isAudioMuted: false, isVideoMuted, videoCodecs: ['VP8'] } })
    .state;

const empty = newConference(call, { audio: 1000, video: 1001 }, 0);
/** The customer shows the machine, the expert watches. */
const running = join(join(empty, expert, true), customer, false);

const video = (state: ConferenceState, { id }: Sender) => participantIn(state, 'activeArea', id)!.live.video;
const audio = (state: ConferenceState, { id }: Sender) => participantIn(state, 'activeArea', id)!.live.audio;

test.each([
  ['a signed-in user with the link', expert, 'invite', true],
  ['the customer whose number was called', customer, 'invite', true],
  ['anybody with a wrong link', expert, 'guessed', false],
])('answers at once to %s', (_, sender, inviteID, isAllowedToJoin) => {
  const { deliver, admits } = act(running, sender, 'join_request', { inviteID });
  const params = { isAllowedToJoin, isAnyoneSendingVideo: true };
  expect(deliver).toEqual([{ to: sender.id, action: { name: 'join_response', params } }]);
  expect(admits?.id).toBe(isAllowedToJoin ? sender.id : undefined);
});

test('a guest waits, and nobody who was not let in can join', () => {
  const { state, deliver } = act(running, guest, 'join_request', { inviteID: 'invite' });
  expect(deliver).toBeUndefined();
  expect(state.waitingArea.participants.map(({ id }) => id)).toEqual([guest.id]);
  expect(act(state, guest, 'join').state).toBe(state);
  expect(act(state, guest, 'join_cancel').state.waitingArea.participants).toEqual([]);

  const { state: open } = act(state, expert, 'join_auto_allow', { isAllowedToAutoJoin: true });
  expect(act(open, guest, 'join_request', { inviteID: 'invite' }).admits?.id).toBe(guest.id);
  expect(act(state, customer, 'join_auto_allow', { isAllowedToAutoJoin: true }).state).toBe(state);
});

test('one member at a time shows a picture; the others stay connected and watch', () => {
  const watching: Partial<SessionState> = { send: false, receive: true, muted: true, content: 'none' };
  expect(video(running, customer)).toMatchObject({
    send: true,
    muted: false,
    content: 'camera',
    codecs: ['VP8'],
  });
  expect(video(running, expert)).toMatchObject(watching);

  const claimed = act(running, expert, 'unmute_session', {
    type: 'video',
    content: 'screen',
    codecs: ['VP9'],
  });
  expect(video(claimed.state, expert)).toMatchObject({
    send: true,
    muted: false,
    content: 'screen',
    codecs: ['VP9'],
  });
  expect(video(claimed.state, customer)).toMatchObject(watching);

  const dark = act(claimed.state, expert, 'mute_session', { type: 'video' }).state;
  expect([video(dark, expert), video(dark, customer)]).toMatchObject([watching, watching]);
  expect(video(join(running, expert, false), expert)).toMatchObject(watching);
});

test('a mute is in progress until the session confirms it, if there is one', () => {
  const muted = (state: ConferenceState) => act(state, expert, 'mute_session', { type: 'audio' }).state;
  expect(audio(muted(running), expert)).toMatchObject({ muted: true, inProgress: false });

  const connected = act(running, expert, 'updated_session', { type: 'audio', isConnected: true }).state;
  expect(audio(muted(connected), expert)).toMatchObject({ muted: true, inProgress: true });
  const confirmed = act(muted(connected), expert, 'muted_session', { type: 'audio' }).state;
  expect(audio(confirmed, expert)).toMatchObject({ muted: true, inProgress: false });
  const crossed = act(confirmed, expert, 'updated_session', { type: 'audio', muted: false }).state;
  expect(audio(crossed, expert).muted).toBe(true);
  const unmuted = act(confirmed, expert, 'unmute_session', { type: 'audio', content: 'microphone' }).state;
  expect(audio(unmuted, expert).muted).toBe(false);
});

test('acting on others takes the skill for it', () => {
  const refused = act(running, expert, 'mute_session', { type: 'audio' }, 'others');
  expect(audio(refused.state, customer).muted).toBe(false);

  const skilled = changeActive(running, [EXPERT], (member) => ({
    ...member,
    skills: { mute_session: [{ type: 'role', content: 'regular' }] },
  }));
  const { state, deliver } = act(skilled, expert, 'mute_session', { type: 'audio' }, 'others');
  expect([audio(state, customer).muted, audio(state, expert).muted]).toEqual([true, false]);
  expect(deliver).toMatchObject([
    { to: customer.id, action: { name: 'notification', params: { id: 'REMOTE_MIC_MUTED' } } },
  ]);
});

test('so does acting on oneself, but for the own torch', () => {
  const unskilled = changeActive(running, [EXPERT], (member) => ({ ...member, skills: {} }));
  expect(act(unskilled, expert, 'unmute_session', { type: 'video', content: 'camera' }).state).toBe(
    unskilled,
  );
  const { state } = act(unskilled, expert, 'flashlight', { on: true });
  expect(participantIn(state, 'activeArea', EXPERT)!.live.metadata.flashlight).toBe(true);
});

test('who leaves is remembered', () => {
  const alone = act(running, customer, 'hang_up').state;
  expect(alone).toMatchObject({ absentArea: { participants: [{ id: customer.id }] } });
  expect(alone.history.map(({ action }) => action.name)).toEqual(['join', 'join', 'hang_up']);
  const color = participantIn(running, 'activeArea', customer.id)!.live.metadata.color;
  expect(participantIn(join(alone, customer, true), 'activeArea', customer.id)!.live.metadata.color).toBe(
    color,
  );
});

test('nobody makes the state grow without end', () => {
  expect(join(running, customer, true).history).toHaveLength(2);
  let state = running;
  for (let visit = 0; visit < 150; visit++)
    state = join(act(state, customer, 'hang_up').state, customer, true);
  expect(state.history).toHaveLength(200);

  const role = { isLoggedIn: false, isOwner: false };
  for (let id = 0; id < 50; id++) {
    state = place(state, 'waitingArea', newParticipant(state, { id: `${id}`, name: '' }, role));
  }
  const refused = act(state, guest, 'join_request', { inviteID: 'invite' });
  expect(refused.state).toBe(state);
  expect(refused.deliver).toMatchObject([{ to: guest.id, action: { params: { isAllowedToJoin: false } } }]);
});

test('an unknown or misspelt action changes nothing', () => {
  const cases: [string, Record<string, unknown>][] = [
    ['constructor', {}],
    ['mute_session', { type: 'smell' }],
    ['unmute_session', { type: 'video', content: 42 }],
    ['updated_session', {}],
  ];
  for (const [name, params] of cases) expect(act(running, expert, name, params).state).toBe(running);
});
