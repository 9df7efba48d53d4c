// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';

import { TO_SHELL, TO_WIDGETS } from '../../protocol/bridge.ts';
import type { LogEntry } from '../../protocol/problemReports.ts';
import { events } from '../../shared/events.ts';
import { statusOf } from '../../shared/requests/RequestError.ts';
import { createShellBridge } from './bridge.ts';
import { createLogging, logLevels } from './logger.ts';
import { createRestClient } from './server/restClient.ts';
import { createSocketService } from './server/socketService.ts';
import { createSettingsActions } from './settings/settingsActions.ts';
import { createWidgetsStore } from './store/store.ts';
import { playShell } from './testing.ts';

/**
 * The hand-over turns `email` into the sender's `id`. Both fields have to be filled, because the
 * socket service leaves the identity alone when either is empty.
 */
const eve = { email: 'eve@example.com', name: 'Eve Expert' };

/** The shell as the services hear it. */
function playedBridge() {
  // `playShell` supplies a window to listen on and a way to speak into it. The speaking side is
  // called `say` here because the bridge already has a `send`, which goes the other way, from the
  // widgets to the shell.
  const { frame, send } = playShell();
  return { ...createShellBridge(frame), say: send };
}

// The tests share one happy-dom window, so whatever one of them left in localStorage would be
// there when the next one builds its store.
beforeEach(() => localStorage.clear());

describe('the bridge', () => {
  it('lets nobody start before the shell has answered the handshake', () => {
    // No frame is passed, so the bridge listens on the global window, which is where `say` below
    // dispatches its events.
    const bridge = createShellBridge();
    const order: string[] = [];
    // `dispatchEvent` runs its listeners synchronously, so `order` is complete as soon as `say`
    // returns and the test needs no waiting.
    const say = (eventName: string) =>
      window.dispatchEvent(new CustomEvent(TO_WIDGETS, { detail: { eventName, content: true } }));
    bridge.onReady(() => order.push('waiting'));
    bridge.on('communication:data', () => order.push('data'));
    bridge.on('communication:ready', () => order.push('ready'));
    // Plays the shell's half of the handshake: the first event that the bridge sends to the shell
    // is answered with the data. With `once`, later events to the shell bring no second answer.
    document.addEventListener(TO_SHELL, () => say('communication:data'), { once: true });

    say('communication:ready');
    // The ready message makes the bridge call the shell, whose answer arrives inside that call,
    // hence `data` first. Then the callbacks held by `onReady` run, and the ordinary listener for
    // the ready message comes last.
    expect(order).toEqual(['data', 'waiting', 'ready']);
    // No message follows this registration, so the callback can only have run within `onReady`
    // itself.
    bridge.onReady(() => order.push('at once'));
    expect(order.at(-1)).toBe('at once');
  });
});

describe('settings from the shell', () => {
  function start() {
    // Creating the actions also subscribes them to the bridge, so the tests below mostly speak
    // through `bridge.say` and read the store afterwards. The two stubbed services do nothing but
    // let the language load succeed.
    const bridge = playedBridge();
    const widgetsStore = createWidgetsStore();
    const actions = createSettingsActions({
      shellBridge: bridge,
      widgetsStore,
      platformService: { setUrl: () => {} },
      translationService: { dynamicallyImportTranslations: async () => {}, getLanguage: () => 'en' },
    });
    return {
      bridge,
      actions,
      dispatch: widgetsStore.dispatch,
      // A function, not a value: reducers return new state objects, so settings read once here
      // would stay as they were at the start.
      settings: () => widgetsStore.getState().settings,
    };
  }

  it('only adds what a partial hand-over holds', () => {
    const { bridge, settings, dispatch, actions } = start();
    // A record with a host also starts a language load. That ends in a later microtask, and the
    // expectations here do not depend on it.
    bridge.say('communication:data', { host: 'https://a', token: 't' });
    // The empty token is falsy and therefore skipped, and the host is absent, so both keep their
    // earlier values. Only `fsInformation` is written, and that sets the valid flag as well.
    bridge.say('communication:data', { token: '', fsInformation: { sipURL: 'wss://m' } });
    expect(settings()).toMatchObject({ host: 'https://a', token: 't', isFsInformationValid: true });
    // Only the flag falls; the media server's data stay in the state.
    dispatch(actions.invalidateMediaServerInformation());
    expect(settings()).toMatchObject({ fsInformation: { sipURL: 'wss://m' }, isFsInformationValid: false });
  });

  it('allows all codecs but the excluded ones, each time anew', () => {
    const { bridge, settings } = start();
    // The message lists what to leave out, not what to use. Without H264 the video list keeps VP8
    // and VP9, and audio, for which nothing is excluded, keeps OPUS.
    bridge.say('settings:media-codecs', { video: ['H264'] });
    expect(settings().mediaCodecs).toEqual({ audio: ['OPUS'], video: ['VP8', 'VP9'] });
    // Filtering starts from the full codec list and not from the last result, so an empty message
    // brings H264 back and the count is three again.
    bridge.say('settings:media-codecs', {});
    expect(settings().mediaCodecs.video).toHaveLength(3);
  });

  it('keeps the media constraints that an update leaves out', () => {
    const { bridge, settings } = start();
    // `initialized` becomes true with any update, even one that brings no constraints, as here.
    bridge.say('settings:media-constraints', { connectionQuality: 'LTE' });
    expect(settings().mediaConstraints.initialized).toBe(true);
    // The merge is one level deep: the new `video` takes the place of the old one, while `audio`
    // keeps its initial value. `connectionQuality` is absent and stays LTE, and the second update
    // takes `version` from 1 to 2.
    bridge.say('settings:media-constraints', { mediaConstraints: { video: { video: { width: 640 } } } });
    expect(settings()).toMatchObject({
      version: 2,
      connectionQuality: 'LTE',
      mediaConstraints: { initialized: true, audio: { audio: true }, video: { video: { width: 640 } } },
    });
  });
});

describe('the socket', () => {
  function start() {
    const bridge = playedBridge();
    const widgetsStore = createWidgetsStore();
    // Plays the server: handlers that the service puts on the socket land in this emitter, and
    // `server.send` calls them.
    const server = events<Record<string, unknown>>();
    const emitted: [string, any][] = [];
    // `on` counts its calls and still registers the handler, whereas `off` only counts. The call
    // count of `on` is what shows whether listeners were attached twice.
    const socket = {
      connected: true,
      on: vi.fn(server.on),
      off: vi.fn(),
      emit: (event: string, payload: unknown) => emitted.push([event, payload]),
    };
    const service = createSocketService({ shellBridge: bridge, widgetsStore });
    // Each call hands over the same socket object, so a repeated hand-over renews tokens and
    // identity but does not count as a new socket.
    const handOver = (socketUser: object) =>
      bridge.say('communication:data', {
        socket,
        socketUser,
        token: 't',
        serviceToken: 's',
        serviceID: '123456789',
      });
    return { bridge, service, server, socket, emitted, handOver };
  }

  it('keeps what is said before the hand-over, and says it once', () => {
    const { service, server, socket, emitted, handOver } = start();
    const heard = vi.fn();
    service.on('connection:pong', heard);
    // There is no socket yet, so the message waits. Its payload is built only on release, which is
    // why it carries tokens that were unknown at this point; the plain 5 becomes `{ data: 5 }`.
    service.emit('>SPU', 5);
    handOver(eve);
    // The second hand-over finds the same socket and an empty queue, so it neither attaches the
    // listener again nor repeats the message.
    handOver(eve);
    server.send('connection:pong');
    expect(heard).toHaveBeenCalledTimes(1);
    expect(socket.on).toHaveBeenCalledTimes(1);
    expect(emitted).toEqual([
      [
        '>SPU',
        {
          data: 5,
          token: 't',
          serviceToken: 's',
          serviceID: '123456789',
          from: { id: eve.email, name: eve.name },
        },
      ],
    ]);
  });

  it('names nobody after a sign-out', () => {
    const { bridge, service, emitted, handOver } = start();
    handOver(eve);
    service.emit('connection:ping');
    // Clears the token and the identity but leaves `serviceID` in place. The next sender therefore
    // has no email and no known id, and falls back on 123456789.
    bridge.say('auth:reset');
    service.emit('connection:ping');
    expect(emitted[1]?.[1]).toMatchObject({
      token: null,
      from: { id: '123456789', name: 'Unregistered User' },
    });
  });
});

describe('REST requests', () => {
  // Builds a new Response for each call, because a response body can be read only once. The unused
  // parameters give `mock.calls` its types.
  const fetching = vi.fn(async (_address: string, _request: RequestInit) => Response.json({ ok: true }));
  // `Headers` accepts whichever form the client used and ignores case. It gives null when the
  // header is absent, and also when no such call was made.
  const tokenOf = (call: number) => new Headers(fetching.mock.calls[call]?.[1].headers).get('Authorization');

  beforeEach(() => {
    // Empties the list of calls but keeps the implementation, so call 0 is the first request of
    // each test.
    fetching.mockClear();
    vi.stubGlobal('fetch', fetching);
  });

  it('carry the token to the own server only, until the sign-out', async () => {
    const bridge = playedBridge();
    const client = createRestClient(bridge);
    bridge.say('communication:data', { host: 'https://server.example', token: 't' });
    // Neither the empty token nor the missing host may displace what the first hand-over brought.
    bridge.say('communication:data', { token: '', fsInformation: {} });
    // An array becomes a repeated `team[]` parameter, whose brackets are encoded as %5B%5D.
    await client.get('/users/me', { params: { team: ['a', 'b'] } });
    await client.get('https://elsewhere.example/file');
    expect(fetching.mock.calls[0]?.[0]).toBe('https://server.example/api/users/me?team%5B%5D=a&team%5B%5D=b');
    expect([tokenOf(0), tokenOf(1)]).toEqual(['Bearer t', null]);
    expect(document.cookie).toContain('token=t');

    // The sign-out has to remove the token from both places: the header of later requests and the
    // cookie.
    bridge.say('auth:reset');
    await client.get('users/me');
    expect(tokenOf(2)).toBeNull();
    expect(document.cookie).not.toContain('token=t');
  });

  it.each([
    ['comes', Response.json({ ok: true })],
    ['is lost', new TypeError('Failed to fetch')],
  ])(
    'whose answer %s after the next person has signed in lead to nothing under their name',
    async (_, late) => {
      const bridge = playedBridge();
      const client = createRestClient(bridge);
      bridge.say('communication:data', { host: 'https://server.example', token: 'first' });
      // A placeholder until the promise below is built. Its executor runs synchronously, so `end`
      // is the real one before the request starts.
      let end = () => {};
      // Holds back the first request only. A second one would get the ordinary answer and show up
      // in the count of calls.
      fetching.mockReturnValueOnce(
        new Promise((resolve, reject) => {
          end = () => (late instanceof Response ? resolve(late) : reject(late));
        }),
      );
      // The follow-up post stands for work that continues after an answer. It must not be sent,
      // since it would go out with the next person's token.
      const chain = client.get('product').then(() => client.post('product/references'));
      bridge.say('auth:reset');
      bridge.say('communication:data', { token: 'next' });
      end();
      const error = await chain.catch((error: unknown) => error);
      // The request fails as if it were refused, so that nobody looks or tries again.
      expect([statusOf(error), fetching.mock.calls.length]).toEqual([401, 1]);
    },
  );

  it('of the contract go to the handed-over server, as JSON or as a form', async () => {
    const bridge = playedBridge();
    const { call } = createRestClient(bridge);
    bridge.say('communication:data', { host: 'https://server.example/site', token: 't' });
    expect(await call('POST /api/logging/log', { body: { logs: [] } })).toEqual({ ok: true });
    const form = new FormData();
    // A form goes out without a Content-Type of the client's own, because `fetch` has to add the
    // multipart boundary itself.
    await call('POST /api/files', { body: form });
    expect(
      fetching.mock.calls.map(([address, { headers, body }]) => [
        address,
        new Headers(headers).get('Content-Type'),
        body,
      ]),
    ).toEqual([
      ['https://server.example/site/api/logging/log', 'application/json', '{"logs":[]}'],
      ['https://server.example/site/api/files', null, form],
    ]);
    expect(tokenOf(0)).toBe('Bearer t');
  });

  it('fail with the answer of the server, or without one when none came', async () => {
    const client = createRestClient(playedBridge());
    fetching.mockResolvedValueOnce(Response.json({ message: 'gone' }, { status: 404 }));
    await expect(client.get('a')).rejects.toMatchObject({ status: 404, data: { message: 'gone' } });
    // `fetch` rejects with a TypeError when no answer arrives; the client turns that into status
    // 0.
    fetching.mockRejectedValueOnce(new TypeError('offline'));
    await expect(client.get('a')).rejects.toMatchObject({ status: 0 });
  });

  it.each([
    [409, 409],
    [500, 500],
    [502, undefined],
    [504, undefined],
  ])(
    'answered with %i have the status %s, for a proxy does not know what the server did',
    async (status, known) => {
      // The body is empty and not JSON, so the failure has to come from the status alone.
      fetching.mockResolvedValueOnce(new Response('', { status }));
      const error = await createRestClient(playedBridge())
        .get('a')
        .catch((error: unknown) => error);
      expect(statusOf(error)).toBe(known);
    },
  );
});

describe('logging', () => {
  it('uploads from the wished level on: a full batch at once, the rest in time', () => {
    // The fake clock has to be in place before the logger sets its timer, or advancing the time
    // would not reach it.
    vi.useFakeTimers();
    const batches: LogEntry[][] = [];
    const upload = async (logs: LogEntry[]) => batches.push(logs);
    const logger = createLogging({ upload, logToAPI: true, logLevel: logLevels.WARN })('Feature');
    logger.info('dropped');
    // An object that contains itself cannot be written as JSON, so the logger has to fall back on
    // its plain string form.
    const itself: { me?: object } = {};
    itself.me = itself;
    logger.error(new Error('why'), itself);
    // The info entry is below the wished level. One error and 21 warnings make 22 entries: the
    // first 21 leave as a full batch, and the last warning waits for the timer.
    for (let entry = 1; entry <= 21; entry++) logger.warn(entry);
    expect(batches.map((batch) => batch.length)).toEqual([21]);
    expect(batches[0]?.[0]).toMatchObject({
      level: 'error',
      feature: 'Feature',
      args: ['Error: why', '[object Object]'],
    });
    vi.advanceTimersByTime(5000);
    expect(batches.map((batch) => batch.length)).toEqual([21, 1]);
    vi.useRealTimers();
  });
});
