// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { TO_SHELL } from '../../../protocol/bridge.ts';
import type { SentAction } from '../../../protocol/conference.ts';
import type { ToShell } from '../../../protocol/contract.ts';
import type { ScheduledCall } from '../../../protocol/sessions.ts';
import { startWidgets } from '../../app/testing.ts';
import { createJoining } from './join/joining.ts';
import { viewOf } from './join/joinRules.ts';
import { joinSlice } from './join/joinSlice.ts';
import plugin from './plugin.ts';
import { remoteServiceLocalSlice } from './service/lastUsed.ts';
import { remoteServiceSlice } from './service/remoteServiceSlice.ts';
import { createServiceSessions } from './service/serviceSessions.ts';

/** What the next frame starts with. */
const nextState = () => startWidgets(plugin).widgets.widgetsStore.getState();

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  vi.spyOn(console, 'debug').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('a session by service number', () => {
  function setUp({ isConnected = true } = {}) {
    const { widgets, shell, server, handOver } = startWidgets(plugin);
    const { dispatch, getState } = widgets.widgetsStore;
    server.socket.connected = isConnected;
    handOver();
    dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER', '123 456 7890'));
    dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_PROVIDE_PASSWORD', '123 456'));
    dispatch(widgets.service(createServiceSessions).provideServiceConnect());
    return { shell, server, form: () => remoteServiceSlice.of(getState()) };
  }

  it('asks with nine and five digits, and remembers the number on this device until a sign-out', () => {
    const { shell, server, form } = setUp();
    expect(server.heard).toMatchObject([
      [
        'callControl:establishServiceSession',
        { serviceId: '123456789', password: '12345', callerRole: 'receiver' },
      ],
    ]);
    expect(form().establishingConnection).toBe(true);
    expect(remoteServiceLocalSlice.of(nextState()).lastUsedServiceNumbers).toEqual(['123456789']);
    shell.send('auth:reset');
    expect(remoteServiceLocalSlice.of(nextState()).lastUsedServiceNumbers).toEqual([]);
  });

  it.each([
    ['wrongCombination', 'wrongCombination'],
    ['ActionNotPermitted', 'notPermitted'],
    ['userIsBusy', 'busy'],
    ['ActionNotPermitted', 'declined', 'declined'],
    ['ActionNotPermitted', 'unanswered', 'unanswered'],
    ['ActionNotPermitted', 'notThere', 'unreachable'],
    ['userIsBusy', 'busy', 'busy'],
    ['noConnectionToMediaserver', 'noConnectionToMediaserver'],
    ['unexpectedError', 'unexpectedError'],
    ['TooManyCallsOpen', 'tooManyCallsOpen'],
  ])('ends the wait on %s as "%s", and keeps what was typed', (event, feedbackTyp, answer?: string) => {
    const { server, form } = setUp();
    server.send(`callControl:${event}`, answer && { answer });
    expect(form()).toMatchObject({
      establishingConnection: false,
      provideserviceconnecterror: true,
      feedbackTyp,
      provideInformation: { servicenumber: '123456789' },
    });
  });

  it('leaves to the shell what answers a call of the shell', () => {
    const { server, form } = setUp();
    server.send('callControl:CALLSTARTED');
    server.send('callControl:TooManyCallsOpen');
    expect(form().provideserviceconnecterror).toBe(false);
  });

  it('goes on waiting for the customer when a colleague who is rung meanwhile declines', () => {
    const { server, form } = setUp();
    server.send('callControl:DECLINECALL', { from: { id: 'cora@example.com', name: 'Cora' } });
    expect(form().establishingConnection).toBe(true);
  });

  it('says at once that the server cannot be reached, and does not ask it later', () => {
    const { server, form } = setUp({ isConnected: false });
    expect(form().feedbackTyp).toBe('unreachable');
    expect(server.heard).toEqual([]);
  });

  it('ends the wait for a silent server, but not after the call has started', () => {
    const silent = setUp();
    vi.advanceTimersByTime(30_000);
    expect(silent.form().feedbackTyp).toBe('unanswered');

    const started = setUp();
    started.server.send('callControl:CALLSTARTED');
    vi.advanceTimersByTime(30_000);
    expect(started.form()).toMatchObject({
      provideserviceconnecterror: false,
      provideInformation: { servicenumber: '' },
    });
  });
});

it('asks for the same session once more when the answer got lost, and for another one afterwards', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    asked.push(JSON.parse(body).uuid);
    if (asked.length === 1) throw new TypeError('The line broke.');
    return Response.json({ callID: 'c', defaultInvitationID: 'i' });
  });
  const { widgets, handOver } = startWidgets(plugin);
  handOver();
  const { createServiceSession } = widgets.service(createServiceSessions);
  const create = () => widgets.widgetsStore.dispatch(createServiceSession());
  await expect(create()).rejects.toThrow('The line broke.');
  expect([await create(), await create()]).toEqual(['/join/c/i', '/join/c/i']);
  const [lost, again, next] = asked;
  expect(lost).toMatch(/.{36}/);
  expect([again === lost, next === lost]).toEqual([true, false]);
});

describe('entering a call', () => {
  const invited = {
    callID: 'c',
    type: 'base',
    owner: { _id: 'eve' },
    defaultInvitationID: 'i',
    invitations: [
      { inviteID: 'first', email: 'other@example.org' },
      { inviteID: 'i', email: 'gus@example.org' },
    ],
    joinInformation: { hasEnded: false, calledServiceID: '123456789', canAnswerJoinRequests: true },
  };
  const config = {
    join: { snpwMediaPreferences: { audioMuted: false, videoMuted: false }, snpwAutoJoinEnabed: true },
  };

  /**
   * `refusal`: the status that the server answers with. `losses`: so many requests get no answer. `isCalled`: the shell
   * knows more than the address tells.
   */
  async function open(
    serviceID: string,
    {
      refusal = 0,
      losses = 0,
      isCalled = true,
      enterAs = [] as boolean[],
      dates = {} as Partial<ScheduledCall>,
    } = {},
  ) {
    vi.stubGlobal('fetch', async (address: string) => {
      if (losses-- > 0) throw new TypeError('The line broke.');
      const answer = address.includes('config') ? config : { ...invited, ...dates };
      return Response.json(answer, { status: refusal || 200 });
    });
    const { widgets, shell, server, handOver } = startWidgets(plugin);
    handOver({ serviceID });
    shell.frame.document.addEventListener(TO_SHELL, ({ detail: { eventName, content } }) => {
      if (isCalled && eventName === 'conference:address-opened')
        (content as ToShell['conference:address-opened']).enterAtOnce(...enterAs);
    });
    const joining = widgets.service(createJoining);
    let isDone = false;
    void joining
      .requestCall({ callID: 'c', inviteID: 'i' }, new AbortController().signal)
      .then(() => (isDone = true));
    await vi.waitUntil(() => isDone || void vi.advanceTimersByTime(1000), { interval: 1, timeout: 20_000 });

    const store = widgets.widgetsStore;
    return {
      shell,
      server,
      store,
      hasEntered: () => shell.heard.some(({ eventName }) => eventName === 'conference:join-call'),
      joining,
      join: () => joinSlice.of(store.getState()),
      sent: () => server.heard.flatMap(([, { action }]) => (action as SentAction)?.name ?? []),
      answerJoin: (isAllowedToJoin: boolean) =>
        server.send('conference:action-response', { name: 'join_response', params: { isAllowedToJoin } }),
    };
  }

  it('who was called enters at once, with the camera on in the conference’s own frame', async () => {
    const { sent } = await open('123456789');
    expect(sent()).toEqual(['join_request']);
    expect(nextState().settings.mediaPreferences.isVideoMuted).toBe(false);
  });

  it.each([
    ['heard in the call', [true, true], { isAudioMuted: false, isVideoMuted: true }],
    ['muted in the call', [true, false], { isAudioMuted: true, isVideoMuted: true }],
    ['let in, but not there yet', [true], { isAudioMuted: false, isVideoMuted: false }],
  ])('a reload of who was %s', async (_, enterAs, preferences) => {
    await open('123456789', { enterAs });
    expect(nextState().settings.mediaPreferences).toMatchObject(preferences);
  });

  it('an address alone opens the lobby', async () => {
    const { sent, join } = await open('123456789', { isCalled: false });
    expect([sent(), join().call?.callID]).toEqual([[], 'c']);
  });

  it('who was called enters although the line broke, and asks again for an answer that was lost with it', async () => {
    const { sent, shell, answerJoin } = await open('123456789', { losses: 3 });
    expect(sent()).toHaveLength(1);
    shell.send('register');
    expect(sent()).toHaveLength(2);
    answerJoin(true);
    shell.send('register');
    expect(sent()).toHaveLength(2);
  });

  it.each([
    ['nobody, from the lobby', { isCalled: false, canAnswerJoinRequests: false }, 'tooEarly'],
    ['nobody, without a lobby', { isCalled: true, canAnswerJoinRequests: false }, 'tooEarly'],
    ['a person', { isCalled: false, canAnswerJoinRequests: true }, 'denied'],
  ])('who is refused by %s', async (_, { isCalled, canAnswerJoinRequests }, outcome) => {
    // The own clock believes that the call is open.
    const [unlockDate, targetEndDate] = [-3_600_000, 3_600_000].map((time) =>
      new Date(Date.now() + time).toISOString(),
    );
    const joinInformation = { ...invited.joinInformation, canAnswerJoinRequests };
    const dates = { unlockDate, targetEndDate, joinInformation };
    const { joining, join, answerJoin } = await open('123456789', { isCalled, dates });
    if (!isCalled) joining.joinFromLobby('i', '');
    answerJoin(false);
    expect([join().request, join().call?.callID]).toEqual([outcome, 'c']);
    joining.joinFromLobby('i', '');
    answerJoin(true);
    expect(join().request).toBe('admitted');
  });

  it('who is not let in by the server reads that people decide, for as long as that takes', async () => {
    const { join, server } = await open('123456789');
    const tell = () =>
      server.send('scheduling:call-information', { callID: 'c', joinInformation: { numParticipants: 1 } });
    tell();
    expect(join().request).toBe('entering');
    // No further news is needed.
    vi.advanceTimersByTime(600_000);
    expect(join().request).toBe('asking');
  });

  it('what somebody has agreed to goes with the request', async () => {
    const { joining, server, answerJoin } = await open('987654321');
    joining.joinFromLobby('i', 'Gus');
    const joinInformation = { isRecordingOrRequestingRecording: true };
    server.send('scheduling:call-information', { callID: 'c', joinInformation });
    joining.acceptRecording();
    answerJoin(true);
    const requests = server.heard.flatMap(([, { action }]) => {
      const { name, params } = (action ?? {}) as SentAction;
      return name === 'join_request' ? [params.acceptedRecording] : [];
    });
    expect(requests).toEqual([undefined, true]);
  });

  it('tells when the server does not answer a request, and stays out when it answers after all', async () => {
    const { join, answerJoin, sent, hasEntered } = await open('123456789');
    vi.advanceTimersByTime(30_000);
    answerJoin(true);
    expect([join().request, sent().at(-1), hasEntered()]).toEqual(['unanswered', 'join_cancel', false]);
  });

  it.each([
    ['whoever still stands there', false],
    ['nobody who has gone', true],
  ])('lets %s in over the next line when the server had not answered', async (_, hasLeft) => {
    const { join, joining, shell, answerJoin, hasEntered } = await open('123456789');
    vi.advanceTimersByTime(30_000);
    expect(join().request).toBe('unanswered');
    if (hasLeft) joining.joinLeave();
    shell.send('register');
    answerJoin(true);
    expect(hasEntered()).toBe(!hasLeft);
  });

  type Opened = Awaited<ReturnType<typeof open>>;
  it.each<[string, (opened: Opened) => void, string]>([
    ['Cancel', ({ joining }) => joining.joinCancel(), 'none'],
    ['the frame’s end', ({ shell }) => shell.frame.dispatchEvent(new Event('pagehide')), 'none'],
    ['the call’s end', ({ server }) => server.send('scheduling:call-ended', { callID: 'c' }), 'deserted'],
  ])('withdraws a request at %s, and a late admission pulls nobody in', async (_, end, request) => {
    const opened = await open('987654321');
    opened.joining.joinFromLobby('i', 'Gus');
    end(opened);
    opened.answerJoin(true);
    expect(opened.sent()).toEqual(['join_request', 'join_cancel']);
    expect([opened.join().request, opened.hasEntered()]).toEqual([request, false]);
  });

  it.each([
    ['acceptRecording', true],
    ['joinLeave', false],
  ] as const)(
    'holds an admission while the question about the recording is open: %s',
    async (answer, enters) => {
      const { joining, server, answerJoin, hasEntered } = await open('987654321');
      joining.joinFromLobby('i', 'Gus');
      const joinInformation = { isRecordingOrRequestingRecording: true };
      server.send('scheduling:call-information', { callID: 'c', joinInformation });
      answerJoin(true);
      expect(hasEntered()).toBe(false);
      joining[answer]();
      expect(hasEntered()).toBe(enters);
    },
  );

  it('keeps asking for news of the call: in a hidden window only when the connection is new', async () => {
    const { server, shell } = await open('987654321');
    const asked = () => server.heard.filter(([event]) => event === 'scheduling:request-status').length;
    const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    const before = asked();
    vi.advanceTimersByTime(10_000);
    shell.send('register');
    expect(asked()).toBe(before + 1);
    visibility.mockRestore();
    vi.advanceTimersByTime(2000);
    expect(asked()).toBe(before + 2);
  });

  it.each([
    ['their own invitation', 'i', ' ', { id: 'gus@example.org', name: 'gus@example.org' }],
    ['their own invitation and a name', 'i', ' Gus ', { id: 'gus@example.org', name: 'Gus' }],
    ['the link for everybody', 'common', ' ', { id: '987654321', name: 'Unregistered User' }],
  ])('knows a guest by %s', async (_, inviteID, typedName, identity) => {
    const { joining, store } = await open('987654321');
    joining.joinFromLobby(inviteID, typedName);
    expect(store.getState().user.me.socket).toEqual(identity);
  });

  it('who enters from the lobby stays there while the server is silent, and may press again', async () => {
    const { joining, join, sent } = await open('123456789', { isCalled: false });
    joining.joinFromLobby('i', '');
    vi.advanceTimersByTime(600_000);
    joining.joinFromLobby('i', '');
    expect([viewOf(join(), Date.now()), sent()]).toEqual(['lobby', ['join_request', 'join_request']]);
  });

  it('lets a guest wait for people as long as it takes, and hear every answer', async () => {
    const { joining, join, answerJoin, shell, sent } = await open('987654321');
    joining.joinFromLobby('i', 'Gus');
    vi.advanceTimersByTime(600_000);
    expect(join().request).toBe('asking');
    shell.send('register');
    expect(sent()).toHaveLength(2);
    answerJoin(false);
    expect(join().request).toBe('denied');
  });

  it('follows the news of this call, not of others', async () => {
    const { join, server } = await open('987654321');
    server.send('scheduling:call-information', { callID: 'other', joinInformation: { hasEnded: true } });
    expect(join().call?.joinInformation?.hasEnded).toBe(false);
    server.send('scheduling:activate-call', { callID: 'c', joinInformation: { numParticipants: 4 } });
    expect(join().call).toMatchObject({
      isActive: true,
      joinInformation: { numParticipants: 4, canAnswerJoinRequests: true },
    });
  });

  it.each<[string, (opened: Opened) => void]>([
    ['at once', ({ server }) => server.send('scheduling:call-ended', { callID: 'c' })],
    ['with the next line, when it was away', ({ shell }) => shell.send('register')],
  ])('hears in the lobby that the call was cancelled: %s', async (_, hear) => {
    const opened = await open('987654321');
    const { join } = opened;
    vi.stubGlobal('fetch', async () => Response.json({}, { status: 404 }));
    hear(opened);
    await vi.waitUntil(() => join().error);
    expect(viewOf(join(), Date.now())).toBe('cancelled');
  });

  it.each([404, 500])('keeps why there is no call: %i', async (status) => {
    const { join } = await open('987654321', { refusal: status });
    expect(join()).toMatchObject({ call: null, error: { status } });
  });

  it('waits for a server that is away for more than a minute', async () => {
    const { join } = await open('987654321', { losses: 150 });
    expect(join()).toMatchObject({ call: { callID: 'c' }, error: null, request: 'none' });
  });
});
