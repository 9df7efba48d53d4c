import type { SavedWork, Saving } from '../../../protocol/bridge.ts';
import { keepTokenCookie } from '../../../shared/requests/cookies.ts';
import { exchange, type Answer } from '../../../shared/requests/exchange.ts';
import { openRefusedFiles } from '../../../shared/requests/refusedFiles.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { createCall, search, type Call } from '../../../shared/requests/rest.ts';
import { hearServerTime } from '../../../shared/serverClock.ts';
import type { ShellBridge } from '../bridge.ts';

interface CallOptions {
  responseType?: 'blob';
  /** Milliseconds that the server may take for its work, beyond what the body needs to get there; 0 waits without end. */
  timeout?: number;
  signal?: AbortSignal;
  /** What the request saves. It is sent to its end, also when this frame goes meanwhile. */
  work?: SavedWork;
  /** The name of the work that a small request ends. It is sent also when the page goes right after it. */
  ended?: string;
  /** An update is refused with 412 when the record has changed since it was read with this, where the server can tell. */
  isCompared?: boolean;
}

interface RestOptions extends CallOptions {
  params?: Record<string, unknown>;
}

export interface RestClient {
  /** A request of the contract; resolves with what the answer says. */
  call: Call<CallOptions>;
  /** These four reach what the contract can't name, such as an address out of a record. `path` is below "/api/". */
  get(path: string, options?: RestOptions): Promise<Answer>;
  delete(path: string, options?: RestOptions): Promise<Answer>;
  post(path: string, body?: unknown, options?: RestOptions): Promise<Answer>;
  put(path: string, body?: unknown, options?: RestOptions): Promise<Answer>;
  /** Waits while a request that saves or ends the work of this name is under way, also one of an earlier frame. */
  ended(name: string): Promise<void>;
}

/** The app's way to the server's REST interface. Address and token come with the shell's hand-over. */
export function createRestClient(bridge: Pick<ShellBridge, 'on'>): RestClient {
  let host = '';
  let token = '';
  let signOuts = 0;
  let saving: Saving | undefined;
  const versions = new Map<string, string>();
  openRefusedFiles(() => ({ server: host, token }));

  bridge.on('communication:data', (data) => {
    if (data.token) {
      token = data.token;
      keepTokenCookie(token);
    }
    if (data.host) host = data.host;
    if (data.saving) saving = data.saving;
  });
  bridge.on('auth:reset', () => {
    token = '';
    signOuts++;
    keepTokenCookie(null);
  });

  const onServer = (path: string) => new URL(host + path, location.href);

  async function request(
    method: string,
    address: URL,
    body: unknown,
    { responseType, timeout, signal, work, ended, isCompared }: CallOptions,
  ): Promise<Answer> {
    const headers = new Headers();
    // The token is for the platform only, also when a full address is asked.
    if (token && address.origin === onServer('/').origin) headers.set('Authorization', `Bearer ${token}`);
    const isAsItIs = body === undefined || body instanceof FormData;
    if (!isAsItIs) headers.set('Content-Type', 'application/json');
    // Another origin may refuse the header, and the request with it.
    const comparable = isCompared && address.origin === location.origin ? String(address) : '';
    const version = versions.get(comparable);
    if (version && method === 'PUT') headers.set('If-Match', version);

    const sent = isAsItIs ? body : JSON.stringify(body);
    const waiting = { signal, timeout, isFile: responseType === 'blob' };
    const send = () => {
      const url = String(address);
      if (saving && !(sent instanceof FormData)) {
        const message = { method, headers, body: sent };
        if (ended) return saving.sendLast(ended, url, message);
        if (work) return saving.send({ ...work, isLeft: () => window.closed || work.isLeft() }, url, message);
      }
      return exchange(url, { method, headers, body: sent }, waiting);
    };
    const before = signOuts;
    const answer = await send().catch((error: unknown) => new RequestError(0, undefined, String(error)));
    // The person has changed meanwhile: code that waited for the answer must not go on in the next one's name.
    if (token && signOuts > before) throw new RequestError(401, undefined, 'The sign-in has ended.');
    if (answer instanceof RequestError) throw answer;
    if (address.origin === onServer('/').origin) hearServerTime(answer.headers);
    if (comparable) rememberVersion(comparable, method === 'GET' ? answer.headers.get('ETag') : null);
    if (answer.status >= 200 && answer.status < 400) return answer;
    throw new RequestError(answer.status, answer.data);
  }

  function rememberVersion(address: string, version: string | null) {
    versions.delete(address);
    // A weak one ("W/…") never matches.
    if (version?.startsWith('"')) versions.set(address, version);
  }

  const byPath = (
    method: string,
    path: string,
    body: unknown,
    { params = {}, ...options }: RestOptions = {},
  ) => request(method, new URL(path.replace(/^\/+/, '') + search(params), onServer('/api/')), body, options);

  return {
    call: createCall<CallOptions>(
      async ({ method, path, body }, options) => (await request(method, onServer(path), body, options)).data,
    ),
    get: (path, options) => byPath('GET', path, undefined, options),
    delete: (path, options) => byPath('DELETE', path, undefined, options),
    post: (path, body, options) => byPath('POST', path, body, options),
    put: (path, body, options) => byPath('PUT', path, body, options),
    ended: async (name) => saving?.ended(name),
  };
}
