// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';

import type { ConferenceState, Participant, SentAction } from '../../../protocol/conference.ts';
import type { WidgetsStore } from '../../app/store.ts';
import { startWidgets, type StartedWidgets } from '../../app/testing.ts';
import { createConference, type ConferenceService } from './conference.ts';
import { conferenceSlice, initialConference } from './conferenceSlice.ts';
import plugin from './plugin.ts';

const user = { id: 'eve@example.com', name: 'Eve Expert' };
const eve: Participant = { ...initialConference.currentParticipant, ...user };

const stateOf = (change: Partial<ConferenceState> = {}): ConferenceState => ({
  ...initialConference.call,
  callID: 'C1',
  inviteID: 'I1',
  activeArea: { features: [], participants: [eve] },
  ...change,
});

let server: StartedWidgets['server'];
let shell: StartedWidgets['shell'];
let frame: Window;
let store: WidgetsStore;
let conference: ConferenceService;

/** Action names and other events that the server got since the last look, in their order. */
const sent = () => server.heard.splice(0).map(([event, { action }]) => (action as SentAction)?.name ?? event);
const held = () => conferenceSlice.of(store.getState());
const complete = (version = 1, state = stateOf()) => {
  server.send('conference:state-complete', { version, state });
};
const partial = (version: number, path: string, value: unknown) => {
  server.send('conference:state-partial', { version, stateUpdates: [{ path, value }] });
};

function join() {
  shell.send('conference-information', { callID: 'C1' });
  conference.joinConference();
}

beforeEach(() => {
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  localStorage.clear();
  const { widgets, handOver, ...others } = startWidgets(plugin);
  ({ server, shell } = others);
  ({ frame, widgetsStore: store } = widgets);
  conference = widgets.service(createConference);
  handOver({ socketUser: { email: user.id, name: user.name } });
});

describe('joining', () => {
  it('keeps the invitation out of the console', () => {
    const params = { external: true, inviteID: 'I1' };
    conference.sendConferenceAction({ name: 'join_request', params, destination: 'me' });
    expect(console.debug).toHaveBeenLastCalledWith('⬆ join_request');
  });

  it('waits for the call, takes the preferences along, and happens once', () => {
    shell.send('settings:media-preferences', { preferences: { isVideoMuted: false } });
    conference.joinConference();
    expect(sent()).toEqual([]);
    join();
    conference.joinConference();
    expect(sent()).toEqual(['join', 'conference:request-state-complete']);
    expect(shell.heard[0]?.content).toMatchObject({
      callID: 'C1',
      action: { params: { preferences: { isVideoMuted: false } } },
    });
    expect(store.getState().settings.mediaPreferences.isVideoMuted).toBe(true);
  });

  it('hands the call over to the shell', () => {
    conference.addConferenceInformation({ callID: 'C1', inviteID: 'I1' });
    conference.enterCall({});
    expect(shell.heard).toMatchObject([
      {
        eventName: 'conference:join-call',
        content: { callID: 'C1', user, activeCall: { defaultInvitationID: 'I1' } },
      },
    ]);
  });
});

describe('the mirrored state', () => {
  it('follows version by version, and asks for all of it after a gap', () => {
    join();
    partial(1, 'time', 5);
    expect(held().call.time).toBeUndefined();
    complete(4);
    const { waitingArea } = held().call;
    sent();
    partial(5, 'activeArea.participants.0.live.audio.muted', true);
    expect(held()).toMatchObject({
      call: { version: 5 },
      currentParticipant: { ...user, live: { audio: { muted: true }, video: { muted: false } } },
    });
    expect(held().call.waitingArea).toBe(waitingArea);
    partial(7, 'time', 7);
    expect(sent()).toEqual(['conference:request-state-complete']);
    partial(6, 'time', 6);
    expect(held().call).toMatchObject({ version: 6, time: 6 });
  });

  it('takes any update after version 0', () => {
    join();
    complete(0);
    partial(9, 'time', 9);
    expect(held().call).toMatchObject({ version: 9, time: 9 });
    partial(10, 'activeArea.participants.1', { ...eve, id: 'new' });
    expect(held().call.activeArea.participants.map(({ id }) => id)).toEqual([eve.id, 'new']);
  });

  it('answers each new time-out mark once', () => {
    join();
    complete(1);
    sent();
    partial(2, 'activeArea.participants.0.isTimedOut', true);
    partial(3, 'time', 3);
    expect(sent()).toEqual(['timeout']);
  });
});

describe('leaving', () => {
  const hangUps = () => sent().filter((name) => name === 'hang_up').length;

  it.each<[string, () => void]>([
    ['the person', () => conference.hangupConference()],
    ['the shell', () => shell.send('conference:hang-up', {})],
    ['a closing page', () => frame.dispatchEvent(new Event('pagehide'))],
    ['the end of the call', () => complete(2, stateOf({ hasEnded: true }))],
  ])('tells the server once when %s ends the conference', (_, end) => {
    const removeStreams = vi.spyOn(conference.mediaStreams, 'removeStreams');
    join();
    complete();
    end();
    conference.hangupConference();
    shell.send('conference:hang-up', {});
    frame.dispatchEvent(new Event('pagehide'));
    expect(hangUps()).toBe(1);
    expect(removeStreams).toHaveBeenCalled();
    expect(held()).toEqual(initialConference);
  });

  it('is not undone by a state that comes late', () => {
    join();
    conference.hangupConference();
    complete();
    partial(2, 'time', 2);
    expect(held()).toEqual(initialConference);
  });

  it('leaves a page alone that only asked to join', () => {
    conference.addConferenceInformation({ callID: 'C1' });
    frame.dispatchEvent(new Event('pagehide'));
    shell.send('register');
    expect(sent()).toEqual([]);
  });
});

describe('a lost connection', () => {
  it('switches the media off, and takes them up again with a fresh state', () => {
    join();
    complete();
    server.send('disconnect');
    expect(held().currentParticipant.live.audio.isDecoupled).toBe(true);
    expect(store.getState().settings.isFsInformationValid).toBe(false);
    sent();
    shell.send('register');
    expect(held().currentParticipant.live.audio.isDecoupled).toBe(false);
    expect(sent()).toEqual(['timeout', 'conference:request-state-complete', 'request_media_information']);
  });

  it('joins again when the server may not have heard of it', () => {
    join();
    sent();
    shell.send('register');
    expect(sent()[0]).toBe('join');
  });
});
