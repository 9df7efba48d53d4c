/*
 * Sends JSON requests to the server and answers with the parsed body, the status and the headers.
 * The public methods all go through request, which turns a refused status or a failed fetch into a
 * RestError. Host and token are shared by a client's requests and read as each one starts, so
 * before the hand-over a request goes to the page's own origin without a token.
 */
import type { CommunicationData } from '../../protocol/bridge.ts';
import { keepTokenCookie } from '../../shared/cookies.ts';
import { parseAnswer } from '../../shared/parseAnswer.ts';
import type { ShellBridge } from './bridge.ts';

interface RestAnswer<T = any> {
  data: T;
  status: number;
  headers: Headers;
}

/** A refused request carries the server's answer; without one, none came in time. */
export class RestError extends Error {
  readonly response?: RestAnswer;
  constructor(message: string, response?: RestAnswer) {
    super(message);
    this.name = 'RestError';
    this.response = response;
  }
}

interface RestOptions {
  params?: Record<string, unknown>;
  responseType?: 'blob';
  /** Milliseconds; 0 waits without end. */
  timeout?: number;
  signal?: AbortSignal;
}

export interface RestClient {
  get<T = any>(path: string, options?: RestOptions): Promise<RestAnswer<T>>;
  delete<T = any>(path: string, options?: RestOptions): Promise<RestAnswer<T>>;
  post<T = any>(path: string, body?: unknown, options?: RestOptions): Promise<RestAnswer<T>>;
  put<T = any>(path: string, body?: unknown, options?: RestOptions): Promise<RestAnswer<T>>;
}

const TIMEOUT = 15_000;

/**
 * An array repeats its name, and null or undefined is left out: { id: [1, 2], q: null } gives
 * "?id=1&id=2". Without any value the result is empty, with no lone "?".
 */
function query(params: Record<string, unknown> = {}): string {
  const search = new URLSearchParams();
  for (const [name, value] of Object.entries(params)) {
    for (const one of Array.isArray(value) ? value : [value]) {
      if (one !== undefined && one !== null) search.append(name, String(one));
    }
  }
  return String(search) && `?${search}`;
}

/**
 * A refused blob request is read as text, so that its RestError carries the server's explanation.
 */
const read = async (response: Response, type?: 'blob'): Promise<unknown> =>
  type === 'blob' && response.ok ? response.blob() : parseAnswer(await response.text());

/** The app's way to the server's REST interface. Address and token come with the shell's hand-over. */
export function createRestClient(bridge: Pick<ShellBridge, 'on'>): RestClient {
  let host = '';
  let token = '';

  // A message may bring only one of the two; what is missing or empty leaves the earlier value in
  // place. Only 'auth:reset' clears the token, and it keeps the host.
  bridge.on<Partial<CommunicationData>>('communication:data', (data) => {
    if (data.token) {
      token = data.token;
      keepTokenCookie(token);
    }
    if (data.host) host = data.host;
  });
  bridge.on('auth:reset', () => {
    token = '';
    keepTokenCookie(null);
  });

  async function request(
    method: string,
    path: string,
    body: unknown,
    { params, responseType, timeout = TIMEOUT, signal }: RestOptions = {},
  ): Promise<RestAnswer> {
    const base = new URL(`${host}/api/`, location.href);
    // A leading slash would resolve from the root and lose "/api/": '/users' must become 'users'
    // to reach '/api/users'. A full address replaces the base altogether.
    const address = new URL(path.replace(/^\/+/, ''), base);
    const headers = new Headers();
    // The token is for the platform only, also when a full address is asked.
    if (token && address.origin === base.origin) headers.set('Authorization', `Bearer ${token}`);
    if (body !== undefined) headers.set('Content-Type', 'application/json');

    // Whichever ends first aborts the request, the caller's signal or the time limit.
    const ends = [signal, timeout > 0 ? AbortSignal.timeout(timeout) : undefined];
    try {
      const response = await fetch(`${address}${query(params)}`, {
        method,
        headers,
        body: body === undefined ? undefined : JSON.stringify(body),
        signal: AbortSignal.any(ends.filter((end) => end !== undefined)),
      });
      const answer = {
        data: await read(response, responseType),
        status: response.status,
        headers: response.headers,
      };
      // fetch resolves for a 404 too, so refusal has to be raised here.
      if (response.status < 200 || response.status >= 400) {
        throw new RestError(`The server answered ${response.status}.`, answer);
      }
      return answer;
    } catch (error) {
      // The refusal thrown above passes unchanged with its answer; network errors, aborts and
      // timeouts are wrapped without one.
      throw error instanceof RestError ? error : new RestError(String(error));
    }
  }

  return {
    get: (path, options) => request('GET', path, undefined, options),
    delete: (path, options) => request('DELETE', path, undefined, options),
    post: (path, body, options) => request('POST', path, body, options),
    put: (path, body, options) => request('PUT', path, body, options),
  };
}
