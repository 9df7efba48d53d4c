// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import { RestError } from '../../app/restClient.ts';
import { createWidgetsStore } from '../../app/store.ts';
import { createJoining } from './joining.ts';
import { createServiceSessions } from './serviceSessions.ts';

const type = (name: string, payload: unknown) => ({ type: `REMOTE_SERVICE/${name}`, payload });

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

describe('a session by service number', () => {
  function setUp({ isConnected = true } = {}) {
    const server = events();
    const emit = vi.fn<(event: string, payload: unknown) => void>();
    const store = createWidgetsStore();
    const sessions = createServiceSessions({
      socketService: { on: server.on, emit, isConnected },
      restClient: { post: vi.fn() },
      widgetsStore: store,
    });
    store.dispatch(type('SET_PROVIDE_SERVICE_NUMBER', '123 456 7890'));
    store.dispatch(type('SET_PROVIDE_PASSWORD', '123 456'));
    store.dispatch(sessions.provideServiceConnect());
    return { server, emit, store, sessions };
  }

  it('asks with nine and five digits, and remembers the number on this device', () => {
    const { emit, store } = setUp();
    expect(emit).toHaveBeenCalledExactlyOnceWith(
      'callControl:establishServiceSession',
      expect.objectContaining({ serviceId: '123456789', password: '12345', callerRole: 'receiver' }),
    );
    expect(store.getState().remoteService.establishingConnection).toBe(true);
    expect(createWidgetsStore().getState().remoteServiceLocal.lastUsedServiceNumbers).toEqual(['123456789']);
  });

  it.each([
    ['wrongCombination', 'wrongCombination'],
    ['ActionNotPermitted', 'notPermitted'],
    ['userIsBusy', 'busy'],
    ['noConnectionToMediaserver', 'noConnectionToMediaserver'],
    ['unexpectedError', 'unexpectedError'],
    ['TooManyCallsOpen', 'tooManyCallsOpen'],
  ])('ends the wait on %s and keeps what was typed', (event, feedbackTyp) => {
    const { server, store } = setUp();
    server.send(`callControl:${event}`);
    expect(store.getState().remoteService).toMatchObject({
      establishingConnection: false,
      provideserviceconnecterror: true,
      feedbackTyp,
      provideInformation: { servicenumber: '123456789' },
    });
  });

  it('says at once that the server cannot be reached, and does not ask it later', () => {
    const { emit, store } = setUp({ isConnected: false });
    expect(store.getState().remoteService.feedbackTyp).toBe('unreachable');
    expect(emit).not.toHaveBeenCalled();
  });

  it('ends the wait for a silent server, but not after the call has started', () => {
    const silent = setUp();
    vi.advanceTimersByTime(30_000);
    expect(silent.store.getState().remoteService.feedbackTyp).toBe('unexpectedError');

    const started = setUp();
    started.server.send('callControl:CALLSTARTED');
    vi.advanceTimersByTime(30_000);
    expect(started.store.getState().remoteService).toMatchObject({
      provideserviceconnecterror: false,
      provideInformation: { servicenumber: '' },
    });
  });
});

describe('entering a call', () => {
  const invited = {
    callID: 'c',
    type: 'base',
    owner: { _id: 'eve' },
    defaultInvitationID: 'i',
    joinInformation: { hasEnded: false, calledServiceID: '123456789', canAnswerJoinRequests: true },
  };
  const config = {
    join: { snpwMediaPreferences: { audioMuted: false, videoMuted: false }, snpwAutoJoinEnabed: true },
  };

  async function open(serviceID: string, answer: object | Error = invited, losses = 0) {
    const [server, received] = [events(), events()];
    const send = vi.fn<(action: { name: string; params: object }) => void>();
    const store = createWidgetsStore();
    store.dispatch({ type: 'SETTINGS/SETTINGS_SERVICE_ID', payload: { serviceID } });
    const joining = createJoining({
      restClient: {
        get: (async (path: string) => {
          if (losses-- > 0) throw new RestError('The line broke.');
          if (answer instanceof Error) throw answer;
          return { data: path.includes('config') ? config : answer };
        }) as never,
      },
      socketService: { on: server.on, emit: vi.fn() },
      shellBridge: { send: vi.fn() },
      conference: {
        sendConferenceAction: send as never,
        addConferenceInformation: vi.fn(),
        received: { on: received.on },
      },
      widgetsStore: store,
      settingsActions: {
        saveMediaPreferences: (payload) => ({ type: 'SETTINGS/SETTINGS_MEDIA_PREFERENCES', payload }),
      },
      userActions: {
        updateSocketInformation: (payload) => ({ type: 'USER/UPDATE_SOCKET_INFORMATION', payload }),
      },
      platformService: { isSmartGlasses: () => false },
      logger: { error: vi.fn() },
    });
    const patience = answer instanceof Error ? 32_000 : losses * 1000;
    const requested = joining.requestCall({ callID: 'c', inviteID: 'i' }, new AbortController().signal);
    await vi.advanceTimersByTimeAsync(patience);
    await requested;
    const answerJoin = (isAllowedToJoin: boolean) =>
      received.send('join_response', { params: { isAllowedToJoin } });
    return { server, send, store, joining, answerJoin, request: () => store.getState().join.request };
  }

  it('who was called enters at once, with the camera on in the conference’s own frame', async () => {
    const { send } = await open('123456789');
    expect(send).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ name: 'join_request' }));
    expect(createWidgetsStore().getState().settings.mediaPreferences.isVideoMuted).toBe(false);
  });

  it('who was called enters although the line broke, and asks again for an answer that was lost with it', async () => {
    const { send, server, answerJoin } = await open('123456789', invited, 3);
    expect(send).toHaveBeenCalledTimes(1);
    server.send('connection:registered');
    expect(send).toHaveBeenCalledTimes(2);
    answerJoin(true);
    server.send('connection:registered');
    expect(send).toHaveBeenCalledTimes(2);
  });

  it('tells when the server does not answer a request, and when it denies it', async () => {
    const { request, answerJoin } = await open('123456789');
    vi.advanceTimersByTime(30_000);
    expect(request()).toBe('unanswered');
    answerJoin(false);
    expect(request()).toBe('denied');
  });

  it('lets a guest wait for people as long as it takes, and hear every answer', async () => {
    const { store, joining, request, answerJoin, server, send } = await open('987654321');
    joining.joinFromLobby('i', ' Gus ');
    expect(store.getState().user.me.socket).toEqual({ id: '987654321', name: 'Gus' });
    vi.advanceTimersByTime(600_000);
    expect(request()).toBe('asking');
    server.send('connection:registered');
    expect(send).toHaveBeenCalledTimes(2);
    answerJoin(false);
    expect(request()).toBe('denied');
  });

  it('follows the news of this call, not of others', async () => {
    const { store, server } = await open('987654321');
    server.send('scheduling:call-information', { callID: 'other', joinInformation: { hasEnded: true } });
    expect(store.getState().join.call?.joinInformation?.hasEnded).toBe(false);
    server.send('scheduling:activate-call', { callID: 'c', joinInformation: { numParticipants: 4 } });
    expect(store.getState().join.call).toMatchObject({
      isActive: true,
      joinInformation: { numParticipants: 4, canAnswerJoinRequests: true },
    });
  });

  it.each([
    [new RestError('', { data: '', status: 404, headers: new Headers() }), 404],
    [new RestError('No answer.'), 0],
  ])('keeps why there is no call: %o', async (answer, error) => {
    expect((await open('987654321', answer)).store.getState().join).toMatchObject({ call: null, error });
  });
});
