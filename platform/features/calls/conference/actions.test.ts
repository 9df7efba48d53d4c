/*
 * Runs conference actions through apply and checks the state it returns, what it delivers to
 * members and whom it admits. Two things carry a conference from step to step: the state, which
 * each step takes and hands back, and the memory, which apply changes in place and which is
 * renewed before each test. Admissions, refusals and grants live in the memory, so a test may drop
 * a returned state and still depend on the call that produced it. Most tests start from one shared
 * state in which the expert and the customer have joined.
 */
import { beforeEach, describe, expect, test } from 'vitest';

import type { CalledAgain } from '../../../../src/protocol/calls.ts';
import {
  CALL_NOTES_LIMITS,
  type ConferenceState,
  type SessionState,
} from '../../../../src/protocol/conference.ts';
import type { Sender } from '../../../core/people/presence.ts';
import type { StoredUser } from '../../../core/records.ts';
import type { StoredCall } from '../table.ts';
import { apply } from './actions.ts';
import { changes } from './changes.ts';
import { about, isAdmitted, newMemory } from './memory.ts';
import { MOST_COMINGS_AND_GOINGS, MOST_MESSAGES } from './rules/history.ts';
import { newConference, newParticipant, participantIn, place, withAbsent } from './state.ts';

const EXPERT = 'expert@example.com';
/**
 * The ids here decide who is who: the owner's _id and email are the expert's, and calledServiceID
 * is the customer's number. Both file names are listed, so the refusal of unasked.jpg further down
 * does not turn on an unlisted name.
 */
const call: StoredCall = {
  snapshots: ['unasked.jpg', 'photo.jpg'],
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
/**
 * Only the expert has a user record, and thus an account; the customer and the guest are known by
 * their numbers alone.
 */
const expert: Sender = {
  id: EXPERT,
  name: 'Erik',
  serviceId: '900000000',
  user: { _id: 'expert' } as StoredUser,
};
const customer: Sender = { id: '111111111', name: 'Kim', serviceId: '111111111' };
const guest: Sender = { id: '222222222', name: 'Robin', serviceId: '222222222' };

let memory = newMemory();

/**
 * Admits the expert and the customer by hand, which spares the tests a join_request before each
 * join. The guest is left out on purpose: a join without admission changes nothing.
 */
function beginAnew() {
  memory = newMemory();
  for (const { id, name } of [expert, customer]) about(memory, id).admittedAs = name;
}
// Needed besides the hook: the shared states below are built while the module loads, before any
// beforeEach has run, and their joins would be ignored if nobody were admitted yet.
beginAnew();
beforeEach(beginAnew);

/**
 * Runs one action with the current memory. Whatever is in more is spread last and so replaces the
 * defaults, for instance the call or the timestamp; without it, each action carries the same time
 * and the same entryID.
 */
function act(
  state: ConferenceState,
  sender: Sender,
  name: string,
  params: Record<string, unknown> = {},
  destination: unknown = 'me',
  more: object = {},
) {
  return apply(state, name, destination, {
    sender,
    params,
    memory,
    call,
    timestamp: '2026-01-01T00:00:00.000Z',
    entryID: 'entry',
    ...more,
  });
}

/**
 * Gives back only the state, so that joins can be nested. It works only for senders whom the
 * memory holds as admitted.
 */
const join = (state: ConferenceState, sender: Sender, isVideoMuted: boolean) =>
  act(state, sender, 'join', { preferences: { isAudioMuted: false, isVideoMuted, videoCodecs: ['VP8'] } })
    .state;

const empty = newConference(call, { audio: 1000, video: 1001 }, 0);
/** The customer shows the machine, the expert watches. */
const running = join(join(empty, expert, true), customer, false);

/**
 * Looks in the active area alone, so it throws for somebody who waits or has left, and the test
 * fails there.
 */
const video = (state: ConferenceState, { id }: Sender) => participantIn(state, 'activeArea', id)!.live.video;
const audio = (state: ConferenceState, { id }: Sender) => participantIn(state, 'activeArea', id)!.live.audio;

test.each([
  ['a signed-in user with the link', expert, 'invite', true],
  ['the customer whose number was called', customer, 'invite', true],
  ['anybody with a wrong link', expert, 'guessed', false],
])('answers at once to %s', (_, sender, inviteID, isAllowedToJoin) => {
  const { deliver, admits } = act(running, sender, 'join_request', { inviteID });
  // isAnyoneSendingVideo is true because the customer's camera is on in the running state, and it
  // is told even to those who are turned away.
  const params = { isAllowedToJoin, isAnyoneSendingVideo: true };
  expect(deliver).toEqual([{ to: sender.id, action: { name: 'join_response', params } }]);
  // An empty list goes with a refusal. Somebody who is left waiting for an answer is told apart by
  // admits being undefined, as the tests below rely on.
  expect(admits?.map(({ id }) => id)).toEqual(isAllowedToJoin ? [sender.id] : []);
});

const LINK = { inviteID: 'invite' };
/**
 * The action hang_up leaves the admission in the memory, which is why other tests can rejoin right
 * after it. Clearing it first means that the next join_request has to be decided afresh.
 */
const hangUp = (sender: Sender, state = running) => {
  about(memory, sender.id).admittedAs = undefined;
  return act(state, sender, 'hang_up').state;
};

// The last value of a row says whether the person comes in without anybody being asked. Having
// hung up costs the free way back, even for the owner; a call that could not reach them, a page
// loaded anew or a planned call gives it back.
test.each<[string, Sender, { calledAgain?: CalledAgain; params?: object; plan?: object }, boolean]>([
  ['the owner, who has hung up', expert, {}, false],
  ['the customer, who has hung up', customer, {}, false],
  ['whoever missed it when they were called again', expert, { calledAgain: 'unanswered' }, false],
  ['whoever found a notification when they were', expert, { calledAgain: 'unreachable' }, true],
  ['whose page was loaded anew', expert, { params: { wasInterrupted: true } }, true],
  ['whoever hung up in a planned call', expert, { plan: {} }, true],
])('by the link of a call comes back: %s', (_, sender, { calledAgain, params, plan }, isUnasked) => {
  // Writes how the renewed call went onto the entry in the absent area, where the join_request
  // finds it.
  const left = withAbsent(hangUp(sender), sender.id, { calledAgain });
  const more = { call: { ...call, plan } };
  const { state, admits } = act(left, sender, 'join_request', { ...LINK, ...params }, 'me', more);
  const waiting = state.waitingArea.participants.map(({ id }) => id);
  // Two outcomes exclude each other: admitted with an empty waiting area, or waiting with no
  // decision, where admits is undefined.
  expect([admits?.map(({ id }) => id), waiting]).toEqual(
    isUnasked ? [[sender.id], []] : [undefined, [sender.id]],
  );
});

// The customer, who has no account, is first alone with the waiting expert, and both their no and
// their yes count. Once the expert is back, the same yes for a guest decides nothing, and neither
// does it in a planned call, even with the expert gone.
test('who comes in is for guests to say only as long as nobody with an account is there, and nothing is planned', () => {
  const asked = act(hangUp(expert), expert, 'join_request', LINK).state;
  const refused = act(asked, customer, 'join_response', { isAllowedToJoin: false }, expert.id);
  // Whoever is refused after having been in the call returns to the absent area, rather than
  // vanishing from the state.
  expect(refused).toMatchObject({ admits: [], state: { absentArea: { participants: [{ id: expert.id }] } } });
  // Says yes to whoever is first in the waiting area, so the state passed in must have somebody
  // waiting.
  const answer = (state: ConferenceState) =>
    act(state, customer, 'join_response', { isAllowedToJoin: true }, state.waitingArea.participants[0]!.id);
  expect(answer(asked).admits).toMatchObject([{ id: expert.id }]);
  // The answer above was run twice and its admits only compared; the admission is entered by hand
  // here so that the join on the next line takes effect.
  about(memory, expert.id).admittedAs = expert.name;
  const both = join(answer(asked).state, expert, true);
  expect(answer(act(both, guest, 'join_request', LINK).state).admits).toBeUndefined();
  const planned = act(hangUp(expert), guest, 'join_request', LINK, 'me', { call: { ...call, plan: {} } });
  expect(answer(planned.state).admits).toBeUndefined();
});

// Tara has an account but is restricted. Her yes to the guest is ignored while the expert is
// present and counts for the expert once he has hung up, or he could not get back in.
test('a member without rights says who comes in once nobody else is left who could', () => {
  const tara: Sender = { id: 'tara@example.com', name: 'Tara', user: { _id: 'tara' } as StoredUser };
  about(memory, tara.id).admittedAs = tara.name;
  const both = join(join(empty, expert, true), tara, true);
  const restricted = act(both, expert, 'moderate_participant_role', { role: 'restricted' }, tara.id).state;
  const letIn = (state: ConferenceState, { id }: Sender) =>
    act(state, tara, 'join_response', { isAllowedToJoin: true }, id).admits;
  expect(letIn(act(restricted, guest, 'join_request', LINK).state, guest)).toBeUndefined();
  const asked = act(hangUp(expert, restricted), expert, 'join_request', LINK).state;
  expect(letIn(asked, expert)).toMatchObject([{ id: expert.id }]);
});

// Follows one request through its possible ends: a join that comes too early, a cancel, and the
// expert opening the door to all.
test('a guest waits, and nobody who was not let in can join', () => {
  const { state, deliver } = act(running, guest, 'join_request', { inviteID: 'invite' });
  expect(deliver).toBeUndefined();
  expect(state.waitingArea.participants.map(({ id }) => id)).toEqual([guest.id]);
  // An ignored action returns the very same state object, which toBe checks; toEqual would also
  // pass for a needless copy.
  expect(act(state, guest, 'join').state).toBe(state);
  expect(act(state, guest, 'join_cancel').state.waitingArea.participants).toEqual([]);

  // Opening the door works backwards too: the guest who is already waiting is admitted and leaves
  // the waiting area, and later requests with the link are admitted at once. The customer may not
  // open it, as the last check shows.
  const opened = act(state, expert, 'join_auto_allow', { isAllowedToAutoJoin: true });
  expect([opened.admits, opened.state.waitingArea.participants]).toMatchObject([[{ id: guest.id }], []]);
  expect(act(opened.state, guest, 'join_request', { inviteID: 'invite' }).admits).toMatchObject([
    { id: guest.id },
  ]);
  expect(act(state, customer, 'join_auto_allow', { isAllowedToAutoJoin: true }).state).toBe(state);
});

// The guest is refused at second 0 and somebody asks again at the given second. 59 is still
// recognised and 61 is not; -3600 lies before the refusal and does not count either. A personal
// invitation is recognised whoever brings it, the common link only together with the same client.
test.each([
  ['the same client', guest, 'invite', 59, true],
  ['the same client later', guest, 'invite', 61, undefined],
  ['the same client when the clock was put back', guest, 'invite', -3600, undefined],
  ['a new client with the same invitation of their own', customer, 'robins', 59, true],
  ['somebody else with the common link', customer, 'invite', 59, undefined],
])('who was refused is known again: %s', (_, sender, inviteID, seconds, wasRefused) => {
  // The infinite dates keep the plan open at each tested time. The called number is taken out of
  // the call below, since it would let the customer in without waiting.
  const plan = { unlockDate: -Infinity, targetEndDate: Infinity, invitations: [{ inviteID: 'robins' }] };
  const at = (time: number) => ({
    call: { ...call, calledServiceID: undefined, plan },
    timestamp: new Date(time * 1000).toISOString(),
  });
  const before = join(empty, expert, true);
  const { state } = act(before, guest, 'join_request', { inviteID }, 'me', at(0));
  // The returned state is dropped. The request on the next line starts from the state before the
  // first knock, so only the memory can know of the refusal.
  act(state, expert, 'join_response', { isAllowedToJoin: false }, [guest.id], at(0));
  const { waitingArea } = act(before, sender, 'join_request', { inviteID }, 'me', at(seconds)).state;
  expect(waitingArea.participants.map((one) => [one.id, one.wasRefused])).toEqual([[sender.id, wasRefused]]);
});

// The customer's camera is on at first. The expert's unmute_session takes the stage and leaves the
// customer connected but not sending. When the expert mutes in turn, both watch: the earlier
// picture does not come back by itself.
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
  // Joining with the camera on does not take the stage from the customer, unlike an explicit
  // unmute_session.
  expect(video(join(running, expert, false), expert)).toMatchObject(watching);
});

// Without a connected session there is nothing to wait for, so the mute is complete at once. After
// isConnected it stays in progress until muted_session arrives.
test('a mute is in progress until the session confirms it, if there is one', () => {
  const muted = (state: ConferenceState) => act(state, expert, 'mute_session', { type: 'audio' }).state;
  expect(audio(muted(running), expert)).toMatchObject({ muted: true, inProgress: false });

  const connected = act(running, expert, 'updated_session', { type: 'audio', isConnected: true }).state;
  expect(audio(muted(connected), expert)).toMatchObject({ muted: true, inProgress: true });
  const confirmed = act(muted(connected), expert, 'muted_session', { type: 'audio' }).state;
  expect(audio(confirmed, expert)).toMatchObject({ muted: true, inProgress: false });
  // A late report of the session, sent before it learned of the mute, must not switch the
  // microphone on again. Only unmute_session does that.
  const crossed = act(confirmed, expert, 'updated_session', { type: 'audio', muted: false }).state;
  expect(audio(crossed, expert).muted).toBe(true);
  const unmuted = act(confirmed, expert, 'unmute_session', { type: 'audio', content: 'microphone' }).state;
  expect(audio(unmuted, expert).muted).toBe(false);
});

const member = (state: ConferenceState, { id }: Sender) => participantIn(state, 'activeArea', id)!;
const metadata = (state: ConferenceState, sender: Sender) => member(state, sender).live.metadata;

type Step = [sender: Sender, name: string, params?: Record<string, unknown>, destination?: unknown];
/**
 * Plays steps in order, each on the state the last one left, and drops what they deliver or admit.
 * The steps also write to the shared memory, so two runs within one test are not independent of
 * each other.
 */
const after = (state: ConferenceState, ...steps: Step[]) =>
  steps.reduce((next, step) => act(next, ...step).state, state);
const restrict: Step = [expert, 'moderate_participant_role', { role: 'restricted' }, [customer.id]];
const cameraChange = { type: 'video', content: 'camera', deviceId: 'rear', label: 'Rear' };

/**
 * Compares by changes instead of identity, so a rebuilt but equal state passes. The second check
 * accepts a missing or an empty deliver and fails on anything else in the outcome, such as an
 * admission.
 */
function expectRefused(state: ConferenceState, step: Step) {
  const outcome = act(state, ...step);
  expect(changes(state, outcome.state)).toEqual([]);
  expect({ deliver: [], ...outcome }).toEqual({ state: outcome.state, deliver: [] });
}

test.each<Step>([
  [customer, 'kick', { ids: [EXPERT] }, [EXPERT]],
  [customer, 'moderate_participant_role', { role: 'moderator' }],
  [customer, 'moderate_participant_role', { role: 'restricted' }, [EXPERT]],
  [customer, 'mute_session', { type: 'audio' }, 'others'],
  [customer, 'reinvite', { id: guest.id }],
  [customer, 'request_recording', {}, 'all'],
  [customer, 'start_recording', { type: 'stream' }, 'all'],
  [customer, 'conference_notes_edit'],
  [customer, 'conference_notes_save', { title: 'Mine' }],
  [customer, 'problem_report', { comments: '' }, [EXPERT]],
  [customer, 'request_remoteaccess', {}, [EXPERT]],
  [customer, 'change_quality', { qualityType: 'GPRS' }, EXPERT],
  [customer, 'publish_snapshot', { filename: 'unasked.jpg' }, EXPERT],
  [customer, 'notification', { id: 'RECORDING_STOPPED' }, 'others'],
  [guest, 'chat', { message: 'from%20outside' }],
  [expert, 'kick', {}, 'me'],
  [expert, 'hand', { raise: true }, 'others'],
  [expert, 'unmute_session', { type: 'video', content: 'camera' }, [customer.id]],
  [expert, 'change_device', cameraChange, customer.id],
  [expert, 'moderate_participant_role', { role: 'king' }, [customer.id]],
  [expert, 'pointer', { x: 1.5, y: 0.5 }],
  [expert, 'pointer', { x: '0.5', y: 0.5 }],
  [expert, 'chat', { message: 'a'.repeat(16 * 1024 + 1) }],
  [expert, 'publish_snapshot', { filename: '../other/picture.jpg' }],
  [expert, 'feature', { feature: 'whiteboard', open: true, data: { image: '../../users/me' } }],
  [expert, 'feature', { feature: 'sidenav', open: true }],
  [expert, 'join_feature', { feature: 'whiteboard', mode: 'interactive' }],
  [expert, 'update_persistences', { lastSeenChatMessage: -1 }],
])('refuses what is forged or malformed (case %#)', (...step) => expectRefused(running, step));

describe('a moderator', () => {
  test('mutes the others and lowers their hands, and they read who did it', () => {
    // One entry is the whole expectation, since toMatchObject wants arrays of equal length: the
    // customer alone is told, and reads the expert's name from textParams.
    const told = (id: string) => [
      { to: customer.id, action: { params: { id, textParams: { '${0}': 'Erik' } } } },
    ];
    const muted = act(running, expert, 'mute_session', { type: 'audio' }, 'others');
    expect([audio(muted.state, customer).muted, audio(muted.state, expert).muted]).toEqual([true, false]);
    expect(muted.deliver).toMatchObject(told('REMOTE_MIC_MUTED'));

    const raised = after(running, [expert, 'hand', { raise: true }], [customer, 'hand', { raise: true }]);
    // Aimed at all, this lowers the expert's own hand too, yet he gets no message about what he
    // did himself.
    const lowered = act(raised, expert, 'hand', { raise: false }, 'all');
    expect([metadata(lowered.state, expert).hand, metadata(lowered.state, customer).hand]).toEqual([
      false,
      false,
    ]);
    expect(lowered.deliver).toMatchObject(told('REMOTE_LOWERED_HAND'));
  });

  test('restricts a member, who then shows nothing, also after coming back', () => {
    const restricted = after(running, restrict);
    expect(video(restricted, customer).send).toBe(false);
    // The camera is asked for on joining and still stays off, because the restricted role outlasts
    // the absence. Muting oneself remains possible, as the last check shows.
    const back = join(after(restricted, [customer, 'hang_up']), customer, false);
    expect(member(back, customer)).toMatchObject({ roles: ['restricted'], live: { video: { send: false } } });
    expectRefused(back, [customer, 'unmute_session', { type: 'video', content: 'screen' }]);
    expectRefused(back, [customer, 'pointer', { x: 0, y: 1 }]);
    expectRefused(back, [customer, 'feature', { feature: 'whiteboard', open: true }]);
    expect(audio(after(back, [customer, 'mute_session', { type: 'audio' }]), customer).muted).toBe(true);
  });

  // The same link lets the customer in at once in the first test, by the called number. After a
  // kick the admission is gone from the memory and that shortcut no longer works, so the customer
  // ends up waiting.
  test('removes a member, whom the link alone then lets in no more', () => {
    const { state, deliver } = act(running, expert, 'kick', { ids: [customer.id] }, [customer.id]);
    expect(isAdmitted(memory, customer.id)).toBe(false);
    expect(deliver).toContainEqual({
      to: customer.id,
      action: { name: 'kick_response', params: { userToKick: customer.id } },
    });
    const asking = after(state, [customer, 'timeout'], [customer, 'join_request', { inviteID: 'invite' }]);
    expect(asking).toMatchObject({
      activeArea: { participants: [{ id: EXPERT }] },
      waitingArea: { participants: [{ id: customer.id }] },
    });
  });
});

test('who was in the call can be called again, also after a vain knock', () => {
  const kick: Step = [expert, 'kick', { ids: [customer.id] }, [customer.id]];
  const knock: Step = [customer, 'join_request', { inviteID: 'invite' }];
  // While the removed customer knocks, they are not listed as absent. A cancelled knock and a
  // refusal must both put them back there, or nobody could find them to call them again.
  for (const end of [
    [customer, 'join_cancel'],
    [expert, 'join_response', { isAllowedToJoin: false }, customer.id],
  ] satisfies Step[]) {
    expect(after(running, kick, knock).absentArea.participants).toEqual([]);
    const { waitingArea, absentArea } = after(running, kick, knock, end);
    expect([waitingArea.participants, absentArea.participants]).toMatchObject([[], [{ id: customer.id }]]);
  }
});

test('only who was dropped comes back with a word, and watches if another shows a picture by then', () => {
  const left = after(running, [customer, 'hang_up']);
  // The state is the same as in the successful return below; what is missing is the mark in the
  // memory that the customer was dropped.
  expectRefused(left, [customer, 'timeout', { isTimedOut: false }]);

  // Sets the mark anew before each return. It has to be in the memory, because the state does not
  // tell a dropped member from one who hung up.
  const back = (state: ConferenceState) => {
    about(memory, customer.id).wasDropped = true;
    return after(state, [customer, 'timeout', { isTimedOut: false }]);
  };
  const returned = back(left);
  expect(video(returned, customer).send).toBe(true);
  // Or the others would go on reading that they left.
  expect(returned.history.at(-1)).toMatchObject({ user: { id: customer.id }, action: { name: 'join' } });
  // The expert took the stage in the meantime, so the customer, whose picture would otherwise
  // resume, comes back watching.
  const shown = after(left, [expert, 'unmute_session', { type: 'video', content: 'camera' }]);
  expect(video(back(shown), customer).send).toBe(false);
});

// The answers are played for their effect on the memory alone: each change starts again from the
// running state, which holds no trace of a grant.
test("another member's device changes only between a grant and its end", () => {
  const change: Step = [expert, 'change_device', cameraChange, customer.id];
  const answer = (isAllowedToAccess: boolean) =>
    act(running, customer, 'response_remoteaccess', { isAllowedToAccess }, EXPERT);
  answer(true);
  expect(act(running, ...change).deliver).toEqual([
    { to: customer.id, action: { name: 'change_device', params: { ...cameraChange, originId: EXPERT } } },
  ]);
  answer(false);
  expectRefused(running, change);
  answer(true);
  // The grant was renewed on the line before, so this refusal comes from the expert's having left.
  // Rejoining does not revive it.
  expectRefused(join(after(running, [expert, 'hang_up']), expert, true), change);
});

test('a grant names the devices with their kind, by which microphones are told apart', () => {
  // Within this test the list hides the helper of the same name.
  const audio = [{ deviceId: 'headset', label: 'Headset', kind: 'audioinput' }];
  const grant = { isAllowedToAccess: true, data: { audio } };
  expect(act(running, customer, 'response_remoteaccess', grant, EXPERT).deliver).toMatchObject([
    { action: { params: grant } },
  ]);
});

test("a sender's photo goes to who asked for it, once, although the sender is restricted", () => {
  const restricted = after(running, restrict);
  // Only the delivery is used from this outcome. The publishing below starts from the state before
  // the request, so it is the memory that knows the photo was asked for.
  const { deliver } = act(restricted, expert, 'request_publish_snapshot', {}, customer.id);
  expect(deliver).toEqual([
    { to: customer.id, action: { name: 'publish_snapshot', params: { originId: EXPERT } } },
  ]);
  // The destination is the member who asked, and the file is listed with that member. Publishing
  // it twice leaves one entry.
  const publish: Step = [customer, 'publish_snapshot', { filename: 'photo.jpg' }, EXPERT];
  expect(member(after(restricted, publish, publish), expert).live.files).toEqual([{ name: 'photo.jpg' }]);
});

// The whiteboard is kept in the list of features, ar in a field of its own. The expert joins both,
// so two entries stand with him as a member.
test('features are opened, joined and closed; those on a device go with their opener', () => {
  const open = after(
    running,
    [customer, 'feature', { feature: 'whiteboard', open: true, data: { image: 'photo.jpg' } }],
    [customer, 'feature', { feature: 'ar', open: true, data: { arStateID: 'room' } }],
    [expert, 'join_feature', { feature: 'whiteboard', mode: 'interactive' }],
    [expert, 'join_feature', { feature: 'ar', mode: 'spectator' }],
  );
  expect(open.activeArea.ar).toEqual({ name: 'ar', mode: 'interactive', data: { arStateID: 'room' } });
  expect(member(open, expert).live.features.map(({ mode }) => mode)).toEqual(['interactive', 'spectator']);
  // Opens the whiteboard again over the first one and counts what the expert still has joined. The
  // same image keeps both entries; another image is a new whiteboard that he has not joined, which
  // leaves only ar, hence 2 and 1.
  const joinedAfterOpening = (image: string) =>
    member(after(open, [customer, 'feature', { feature: 'whiteboard', open: true, data: { image } }]), expert)
      .live.features.length;
  expect(['photo.jpg', 'other.jpg'].map(joinedAfterOpening)).toEqual([2, 1]);

  // With its opener gone, ar is null and the expert's entry for it goes too, while the whiteboard
  // stays for those who remain.
  const left = after(open, [customer, 'hang_up']);
  const whiteboard = { features: [{ name: 'whiteboard' }] };
  expect(left.activeArea).toMatchObject({ ...whiteboard, ar: null, participants: [{ live: whiteboard }] });
  // Somebody other than the opener can close the whiteboard, and closing also takes it from the
  // members who had joined it.
  const closed = after(left, [expert, 'feature', { feature: 'whiteboard', open: false }]);
  expect(closed.activeArea).toMatchObject({ features: [], participants: [{ live: { features: [] } }] });
});

describe('a recording', () => {
  const ask: Step = [expert, 'request_recording', {}, 'all'];
  const answer = (accepted: boolean): Step => [customer, 'recording_optin_response', { accepted }, 'all'];
  const start: Step = [expert, 'start_recording', { type: 'stream' }, 'all'];
  const stop = (sender: Sender): Step => [sender, 'stop_recording', {}, 'all'];

  // A yes counts only while its question stands. Asking twice keeps it, so the row with two
  // presses records; a stop in between ends the question, and the new one needs a new yes. A
  // refusal ends the question as well, so a yes after it comes as much out of turn as one before
  // it.
  test.each<[string, Step[], boolean]>([
    ["everybody's yes", [ask, answer(true), start], true],
    ['no answer', [ask, start], false],
    ['a refusal that is taken back too late', [ask, answer(false), answer(true), start], false],
    ['a yes before the question', [answer(true), ask, start], false],
    ['a yes to an earlier question', [ask, answer(true), stop(expert), ask, start], false],
    ['a yes between two presses of the same question', [ask, answer(true), ask, start], true],
    ['a cancelled request', [ask, answer(true), stop(expert), start], false],
    [
      'somebody who came in after the others agreed',
      [[customer, 'hang_up'], ask, [customer, 'join'], start],
      false,
    ],
    ['a yes of somebody who has left', [ask, answer(true), [customer, 'hang_up'], start], false],
    ["another member's stop", [ask, answer(true), start, stop(customer)], true],
    ['the own stop', [ask, answer(true), start, stop(expert)], false],
    ["the recorder's leaving", [ask, answer(true), start, [expert, 'hang_up'], [expert, 'join']], false],
  ])('after %s', (_, steps, isRecording) => {
    expect(metadata(after(running, ...steps), expert).isRecording).toBe(isRecording);
  });

  const comeBack: Step = [
    customer,
    'join',
    { preferences: { isAudioMuted: false, isVideoMuted: false, videoCodecs: [] } },
  ];
  // The agreement travels with the request to come in, so the customer is not kept apart even for
  // a moment after joining.
  const agree: Step = [customer, 'join_request', { inviteID: 'invite', acceptedRecording: true }];
  const show: Step = [customer, 'unmute_session', { type: 'video', content: 'camera' }];
  const hangUp: Step = [customer, 'hang_up'];
  // The last value says whether the customer is still kept apart at the end. An agreement survives
  // leaving and coming back within one recording, but a stop and a new question void it. The steps
  // that end with showing the camera prove that an unmute does not get round it.
  test.each<[string, Step[], boolean]>([
    ['who comes in while it runs', [hangUp, ask, start, comeBack, show], true],
    ['who comes in while it is asked for', [hangUp, ask, comeBack, show], true],
    ['who agrees then', [hangUp, ask, start, comeBack, answer(true)], false],
    ['who has agreed in the lobby', [hangUp, ask, start, agree, comeBack], false],
    ['who had agreed before they left', [ask, answer(true), start, hangUp, comeBack], false],
    ['who agreed to an earlier one', [ask, answer(true), start, hangUp, stop(expert), ask, comeBack], true],
    ['who still thinks when it ends', [hangUp, ask, start, comeBack, stop(expert)], false],
  ])('%s, and is kept apart only until they agree', (_, steps, isApart) => {
    const state = after(running, ...steps);
    expect(metadata(state, customer).mustAcceptRecording).toBe(isApart);
    // Kept apart means hearing nothing as well as sending nothing, so both directions of the sound
    // must follow the flag.
    expect([audio(state, customer).send, audio(state, customer).receive]).toEqual([!isApart, !isApart]);
    expect(video(state, customer).send).toBe(!isApart);
  });

  // The request is cleared from the expert, but the answer stays with the customer as false, which
  // is different from not having answered.
  test('ends its request with a refusal, which stays to be seen', () => {
    const refused = after(running, ask, answer(false));
    expect(metadata(refused, expert).isRequestingRecording).toBe(false);
    expect(metadata(refused, customer).acceptedRecording).toBe(false);
  });
});

// Each row follows an edit by the expert. Cancelling, saving or leaving frees the notes when the
// editor does it; the customer's cancel leaves his name in place.
test.each<[Step, string | null]>([
  [[expert, 'conference_notes_cancel'], null],
  [[expert, 'conference_notes_save', { title: 'Pump', tags: ['leak'] }], null],
  [[expert, 'hang_up'], null],
  [[customer, 'conference_notes_cancel'], 'Erik'],
])('the notes name their editor until he is done (case %#)', (step, editor) => {
  expect(after(running, [expert, 'conference_notes_edit'], step).information.editor).toBe(editor);
});

// Both saves state what their author started from, here empty notes. In the first row the title
// has become Pump since then, so Valve does not replace it. In the second, the empty title equals
// its starting point and counts as untouched, while Leaks fills a description that nobody else has
// changed.
test.each([
  ['the same line', { title: 'Valve', description: '' }, ['Pump', '']],
  ['another line', { title: '', description: 'Leaks' }, ['Pump', 'Leaks']],
])('of two who save at once, nobody loses what they wrote: %s', (_, other, kept) => {
  const before = { title: '', description: '', tags: [] };
  const { information } = after(
    running,
    [expert, 'conference_notes_save', { ...before, title: 'Pump', before }],
    [expert, 'conference_notes_save', { ...before, ...other, before }],
  );
  expect([information.title, information.description]).toEqual(kept);
});

test('notes are refused with a word when they are too long, but what is longer already stays', () => {
  const save = (state: ConferenceState, notes: object) =>
    act(state, expert, 'conference_notes_save', { ...notes, tags: [] });
  // Two characters over the limit, so that the copy shortened by one further down is still over
  // it. That copy is accepted because it is shorter than what is already stored.
  const tooLong = 'x'.repeat(CALL_NOTES_LIMITS.description + 2);
  const refused = save(running, { description: tooLong });
  expect([refused.state, refused.deliver]).toEqual([
    running,
    [{ to: expert.id, action: { name: 'error', params: { action: 'conference_notes_save' } } }],
  ]);
  // Puts the overlong description straight into the state, since saving it is refused. Adding a
  // title must then still work, or such notes could never be edited again.
  const filled = { ...running, information: { title: '', description: tooLong, tags: [] } };
  for (const notes of [
    { title: 'Pump', description: tooLong },
    { title: '', description: tooLong.slice(1) },
  ])
    expect(save(filled, notes).notes).toMatchObject(notes);
});

test('a message is one update, only its author hides it, and none is ever dropped', () => {
  const said = after(running, [customer, 'chat', { message: 'Hello' }]);
  // Index 2, because the two joins are entries 0 and 1. The update names that one path, so the
  // members do not receive the whole history again.
  const entry = said.history[2]!;
  expect(changes(running, said)).toEqual([{ path: 'history.2', value: entry }]);
  expectRefused(said, [expert, 'hide_history_entry', { id: entry.id }]);
  expect(
    after(said, [customer, 'hide_history_entry', { id: entry.id }, customer.id]).history[2]?.isHidden,
  ).toBe(true);

  // Filled by hand to the limit. The next message is refused with an error that carries the
  // client's own id, m1, so the client can tell which message failed.
  const full = { ...said, history: Array.from({ length: MOST_MESSAGES }, () => entry) };
  const more = act(full, expert, 'chat', { message: 'More', id: 'm1' });
  expect([more.state, more.deliver]).toEqual([
    full,
    [{ to: expert.id, action: { name: 'error', params: { action: 'chat', id: 'm1' } } }],
  ]);
  // The limit holds for messages alone: a departure is still recorded, one entry beyond it.
  expect(after(full, [customer, 'hang_up']).history).toHaveLength(MOST_MESSAGES + 1);
});

test('a message that a client sends again is there once, but others may say the same', () => {
  const again = { message: 'Hello', id: 'one' };
  const said = after(running, [customer, 'chat', again]);
  expectRefused(said, [customer, 'chat', again]);
  // Two joins, the first Hello, the expert's message with the same id and the customer's with a
  // new one make 5. An id thus identifies a message only together with its sender.
  expect(
    after(said, [expert, 'chat', again], [customer, 'chat', { ...again, id: 'two' }]).history,
  ).toHaveLength(5);
});

test('whoever stands in for the owner of a training leads it as soon as that one is gone', () => {
  // Keeps the customer's id, which is admitted already, and adds an account that becomes the
  // owner's only when the call names lead as its owner.
  const colleague: Sender = { ...customer, user: { _id: 'lead' } as StoredUser };
  const owner = { _id: 'lead', name: 'Lea', email: '' };
  const plan = { trainingCall: true };
  const training = [expert, colleague].reduce(
    (state, sender) => act(state, sender, 'join', {}, 'me', { call: { ...call, plan } }).state,
    empty,
  );
  // Both runs start from the same training state and differ in the call given along with the
  // hang_up. The owner is read from that call, so a change of owner takes effect as the expert
  // leaves; without it the colleague stays restricted.
  const rolesAfter = (changes: object) =>
    member(
      act(training, expert, 'hang_up', {}, 'me', { call: { ...call, plan, ...changes } }).state,
      colleague,
    ).roles;
  expect([rolesAfter({}), rolesAfter({ owner })]).toEqual([['restricted'], ['moderator']]);
});

test('who leaves is remembered', () => {
  const alone = act(running, customer, 'hang_up').state;
  expect(alone).toMatchObject({ absentArea: { participants: [{ id: customer.id }] } });
  expect(alone.history.map(({ action }) => action.name)).toEqual(['join', 'join', 'hang_up']);
  // The colour is taken from before the departure, and coming back must give the same one, so that
  // others still recognise the member.
  const color = participantIn(running, 'activeArea', customer.id)!.live.metadata.color;
  expect(participantIn(join(alone, customer, true), 'activeArea', customer.id)!.live.metadata.color).toBe(
    color,
  );
});

test('nobody makes the state grow without end', () => {
  // Joining while already present adds no entry: the two first joins remain the whole history.
  expect(join(running, customer, true).history).toHaveLength(2);
  let state = running;
  // Each round adds a hang_up and a join, so twice the limit is written in all, and the older
  // entries have to give way for the length to end at the limit.
  for (let visit = 0; visit < MOST_COMINGS_AND_GOINGS; visit++)
    state = join(act(state, customer, 'hang_up').state, customer, true);
  expect(state.history).toHaveLength(MOST_COMINGS_AND_GOINGS);

  const role = { isLoggedIn: false, role: 'regular' } as const;
  // Places 50 people straight into the waiting area. With that many waiting, the next one is
  // refused at once and the state stays the same object.
  for (let id = 0; id < 50; id++) {
    state = place(state, 'waitingArea', newParticipant(state, { id: `${id}`, name: '' }, role));
  }
  const refused = act(state, guest, 'join_request', { inviteID: 'invite' });
  expect(refused.state).toBe(state);
  expect(refused.deliver).toMatchObject([{ to: guest.id, action: { params: { isAllowedToJoin: false } } }]);
});

test('an unknown or misspelt action changes nothing', () => {
  // The name constructor is inherited by ordinary objects, so looking it up in a plain table of
  // actions would find a function that is no action. The other rows use real names with a wrong or
  // missing value.
  const cases: [string, Record<string, unknown>][] = [
    ['constructor', {}],
    ['mute_session', { type: 'smell' }],
    ['unmute_session', { type: 'video', content: 42 }],
    ['updated_session', {}],
  ];
  for (const [name, params] of cases) expect(act(running, expert, name, params).state).toBe(running);
});
