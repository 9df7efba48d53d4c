/*
 * Starts a platform in a temporary folder and drives it from outside, as clients do. Plain
 * requests go through `request`, on which the typed calls and the sign-in build. A connected
 * client first asks over HTTP for its service id, token and password, then opens a socket,
 * registers, and keeps what it hears in a list beside a mirror of the conference state. Its waits
 * look through both, so an event that came before the wait began is found as well. A whole session
 * is two such clients led into one call.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { io, type Socket } from 'socket.io-client';

import { version } from '../package.json';
import type { UserForm } from '../src/protocol/administration.ts';
import type { ConferenceState, StateComplete } from '../src/protocol/conference.ts';
import { SOCKET_PATH, type Received, type ServiceInformationAnswer } from '../src/protocol/connection.ts';
import type { FromServer, ToServer } from '../src/protocol/contract.ts';
import type { FileMark } from '../src/protocol/files.ts';
import { createCall } from '../src/shared/requests/rest.ts';
import { fieldsOf } from './core/fieldsOf.ts';
import type { Settings } from './core/platform.ts';
import type { Plugin } from './core/plugin.ts';
import { createPlatform } from './server.ts';

/** A platform of its own for a test, in a folder that goes with it. */
export async function startPlatform(settings: Partial<Settings> = {}, plugins?: Plugin[]) {
  const folder = await mkdtemp(join(tmpdir(), 'platform-'));
  let platform = await createPlatform({ data: folder, pages: folder, ...settings }, plugins);
  const sockets = new Set<Socket>();
  return {
    folder,
    sockets,
    // Getters, because `restart` puts another platform in place: a value copied at the start would
    // still belong to the closed one.
    get address() {
      return platform.address;
    },
    get media() {
      return platform.media;
    },
    get network() {
      return platform.network;
    },
    async restart() {
      // The port must be read before the platform closes. Passed after `settings`, it wins over
      // theirs, so sockets that reconnect find the new platform at the old address, with the same
      // folder and its data.
      const port = Number(new URL(platform.address).port);
      await platform.close();
      platform = await createPlatform({ data: folder, pages: folder, ...settings, port }, plugins);
    },
    async close() {
      // Clients go first, since a socket that loses its server would keep trying to reconnect. The
      // folder goes last, when the platform has closed its records.
      for (const socket of sockets) socket.disconnect();
      await platform.close();
      await rm(folder, { recursive: true });
    },
  };
}

/**
 * Bound at load, so it still tells the true time after a test has put another function in place of
 * `performance.now`.
 */
const steadily = performance.now.bind(performance);

/** A `performance.now` for a test in which so many milliseconds have passed. */
export function laterBy(time: number) {
  // What `performance.now` is already ahead counts too, so steps add up: with a clock 1000 ahead
  // in place, `laterBy(500)` returns one that is 1500 ahead.
  const ahead = performance.now() - steadily() + time;
  return () => steadily() + ahead;
}

export type TestPlatform = Awaited<ReturnType<typeof startPlatform>>;

/** Any request, also one that no client would make. */
export async function request(
  { address }: Pick<TestPlatform, 'address'>,
  path: string,
  {
    token = '',
    body,
    method = body === undefined ? 'GET' : 'POST',
    headers = {},
  }: { token?: string; body?: unknown; method?: string; headers?: Record<string, string> } = {},
) {
  // A string is sent as it is, so that a test can send broken JSON, too. Without a body
  // `JSON.stringify` gives undefined and nothing is sent. The caller's headers come last and can
  // replace the token's.
  const response = await fetch(`${address}${path}`, {
    method,
    headers: { ...(token && { Authorization: `Bearer ${token}` }), ...headers },
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });
  const text = await response.text();
  const isJson = response.headers.get('Content-Type')?.includes('json');
  const data: unknown = isJson ? JSON.parse(text) : text;
  return { status: response.status, headers: response.headers, data };
}

/** The contract's calls, sent with the token. */
export const restOf = (platform: Pick<TestPlatform, 'address'>, token = '') =>
  createCall<object>(
    async ({ method, path, body }) => (await request(platform, path, { token, method, body })).data,
  );

export async function signIn(platform: Pick<TestPlatform, 'address'>, name: string, password = 'demo') {
  const { token } = await restOf(platform)('POST /auth/local', {
    body: { email: `${name}@example.com`, password },
  });
  return token;
}

/** What an administrator fills in for somebody new. */
export const newUser = (changes: Partial<UserForm> = {}): UserForm => ({
  name: 'Nina New',
  email: 'nina@example.com',
  role: 'expert',
  hasAdminPrivileges: false,
  language: 'en',
  generatePassword: true,
  registrationMail: true,
  includeQRCode: true,
  team: { _id: 'field-service', name: '', user: [] },
  inactiveSince: null,
  inactiveReason: null,
  ...changes,
});

/** Resolves with the stored file's id. With a mark it is one of a record, as editors send it: its readers may open it. */
export async function uploadFile(
  { address }: Pick<TestPlatform, 'address'>,
  token: string,
  file: File,
  mark?: FileMark,
) {
  const body = new FormData();
  body.append('file', file);
  if (mark) {
    body.append('sendFile', 'true');
    body.append('additionalMetadata', JSON.stringify({ [mark]: null }));
  }
  // No content type here: `fetch` sets it for a form, together with the boundary that separates
  // its parts.
  const headers = { Authorization: `Bearer ${token}` };
  const answer = await fetch(`${address}/api/files`, { method: 'POST', headers, body });
  return String(fieldsOf(await answer.json())._id);
}

/**
 * Returns a copy with one value changed. Only the objects and arrays along the path are copied, so
 * a state that a test took earlier stays as it was. For the path `a.0.b` it copies the root, the
 * array `a` and its entry 0, then sets `b` there. An empty path returns the value itself.
 */
function setByPath(target: unknown, [key, ...rest]: string[], value: unknown): unknown {
  if (key === undefined) return value;
  if (Array.isArray(target))
    return Object.assign([...target], { [key]: setByPath(target[Number(key)], rest, value) });
  return { ...fieldsOf(target), [key]: setByPath(fieldsOf(target)[key], rest, value) };
}

/**
 * A union of pairs of name and payload, so that a check of the name also narrows the payload's
 * type.
 */
type Emission = { [Name in keyof FromServer]: [Name, FromServer[Name]] }[keyof FromServer];

/** A client of the platform as its sockets see it: registered, and with a mirror of its conference. */
export async function connectClient(
  platform: Pick<TestPlatform, 'address'> & Partial<Pick<TestPlatform, 'sockets'>>,
  { token = '', name = 'Gast' } = {},
) {
  const { serviceId, serviceToken, password } = await restOf(platform)('GET /api/connection', {
    query: { version },
  });
  const socket = io(platform.address, {
    path: SOCKET_PATH,
    transports: ['websocket'],
    reconnectionDelay: 20,
    reconnectionDelayMax: 50,
  });
  platform.sockets?.add(socket);
  const heard: { event: keyof FromServer; payload: unknown }[] = [];
  const waiting = new Set<() => void>();
  let mirror: StateComplete | undefined;

  socket.onAny((...[event, payload]: Emission) => {
    if (event === 'conference:state-complete') mirror = payload;
    if (event === 'conference:state-partial' && mirror) {
      const { version, stateUpdates } = payload;
      // An update fits only the version right before it. With a mirror at 4, update 5 is applied;
      // update 6 means that one was missed, so the client asks for the complete state instead.
      // Such an update is not added to `heard` and wakes no wait.
      if (version !== mirror.version + 1) {
        client.emit('conference:request-state-complete', { callID: mirror.state.callID });
        return;
      }
      const state = stateUpdates.reduce(
        (next, { path, value }) => setByPath(next, path.split('.'), value) as ConferenceState,
        mirror.state,
      );
      mirror = { version, state };
    }
    heard.push({ event, payload });
    // A look that succeeds takes itself out of the set, so the loop runs over a copy. It comes
    // after the mirror and the list have changed, for looks read both.
    for (const look of [...waiting]) look();
  });

  /** Waits until `find` finds something in what was heard and mirrored. */
  function until<T>(find: () => T | undefined | false | null): Promise<T> {
    // Nothing here ends the wait but a find, so a test that waits in vain runs into its own time
    // limit. A found 0 or empty string counts as nothing.
    return new Promise((resolve) => {
      const look = () => {
        const found = find();
        if (!found) return;
        waiting.delete(look);
        resolve(found);
      };
      // Added before the first look, which may succeed at once and must then find itself in the
      // set to leave it.
      waiting.add(look);
      look();
    });
  }

  const client = {
    socket,
    heard,
    name,
    token,
    serviceId,
    serviceToken,
    password,
    /** Number and password as the platform tells them now. */
    async serviceInformation() {
      const headers = { Cookie: `serviceToken=${serviceToken}` };
      return (await request(platform, '/api/connection', { headers })).data as ServiceInformationAnswer;
    },
    state: () => mirror?.state,
    version: () => mirror?.version,
    until,
    emit<Name extends keyof ToServer>(event: Name, payload?: Received<Name>) {
      const from = { id: 'somebody@else', name: client.name };
      // The payload is spread first, so it can't replace the token, the service token or the
      // sender.
      socket.emit<string>(event, { ...payload, token, serviceToken, from });
    },
    /** The next event of this name that no earlier call took. */
    async next<Name extends keyof FromServer>(event: Name) {
      const found = await until(() => heard.find((entry) => entry.event === event));
      // Taken out of the list, so the next call for this name waits for another event. Events of
      // other names stay for their own calls.
      heard.splice(heard.indexOf(found), 1);
      return found.payload as FromServer[Name];
    },
    act(callID: string, action: string, params: object = {}, destination: unknown = 'me') {
      client.emit('conference:action-request', { callID, action: { name: action, params, destination } });
    },
    async register(
      event: `connection:${'register' | 'reRegister'}Connection` = 'connection:registerConnection',
    ) {
      client.emit(event, { serviceId });
      return client.next('connection:registered');
    },
    /** Walks the whole way into a call. */
    async join(callID: string, inviteID: string, isVideoMuted = true) {
      client.act(callID, 'join_request', { inviteID });
      const { name, params } = await client.next('conference:action-response');
      if (name !== 'join_response' || !params.isAllowedToJoin) throw new Error('Refused');
      await client.enter(callID, isVideoMuted);
    },
    async enter(callID: string, isVideoMuted = true) {
      // The order matters: the client enters the call and waits for the answer before it joins the
      // conference, and asks for the complete state last, so that the mirror has something to
      // start from. The call's id is compared because the mirror may still hold an earlier
      // conference.
      client.emit('callControl:joinCall', { callID });
      await client.next('callControl:callJoined');
      client.act(callID, 'join', {
        preferences: { isAudioMuted: false, isVideoMuted, videoCodecs: ['VP8'], audioCodecs: [] },
      });
      client.emit('conference:request-state-complete', { callID });
      await until(() => mirror?.state.callID === callID);
    },
  };
  await client.register();
  return client;
}

export type TestClient = Awaited<ReturnType<typeof connectClient>>;

/** Closes the line as a browser does that leaves the page, or loads it anew. */
export function closePage({ socket }: TestClient) {
  // Without this the client would be back within a fraction of a second. 1001 is the WebSocket
  // code for an endpoint that goes away.
  socket.io.reconnection(false);
  (Reflect.get(socket.io.engine.transport, 'ws') as WebSocket).close(1001);
}

/** An expert and a customer in a service session that the expert opened. Without a token the customer is a guest. */
export async function startSession(platform: Parameters<typeof connectClient>[0], token = '') {
  const expert = await connectClient(platform, { token: await signIn(platform, 'expert') });
  const customer = await connectClient(platform, { token, name: 'Kim' });
  expert.emit('callControl:establishServiceSession', {
    serviceId: customer.serviceId,
    password: customer.password,
    callerRole: 'receiver',
  });
  // The expert's request reaches the customer as an event, whose ids then lead both into the same
  // call. The expert joins first and with the video muted, the customer after that with it on.
  const { callID, defaultInvitationID } = await customer.next('callControl:serviceSessionRequested');
  await expert.join(callID, defaultInvitationID);
  await customer.join(callID, defaultInvitationID, false);
  return { expert, customer, callID, inviteID: defaultInvitationID };
}
