import { keepTokenCookie } from '../../../shared/requests/cookies.ts';
import { parseAnswer } from '../../../shared/requests/parseAnswer.ts';
import { createCall, search, type Call } from '../../../shared/requests/rest.ts';
import type { ShellBridge } from '../bridge.ts';

interface RestAnswer {
  data: unknown;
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

/** Of the answer that refused a request; none for any other failure. */
export const statusOf = (error: unknown): number | undefined =>
  error instanceof RestError ? error.response?.status : undefined;

interface CallOptions {
  responseType?: 'blob';
  /** Milliseconds; 0 waits without end. */
  timeout?: number;
  signal?: AbortSignal;
}

interface RestOptions extends CallOptions {
  params?: Record<string, unknown>;
}

export interface RestClient {
  /** A request of the contract; resolves with what the answer says. */
  call: Call<CallOptions>;
  /** These four reach what the contract can't name, such as an address out of a record. `path` is below "/api/". */
  get(path: string, options?: RestOptions): Promise<RestAnswer>;
  delete(path: string, options?: RestOptions): Promise<RestAnswer>;
  post(path: string, body?: unknown, options?: RestOptions): Promise<RestAnswer>;
  put(path: string, body?: unknown, options?: RestOptions): Promise<RestAnswer>;
}

const TIMEOUT = 15_000;

const read = async (response: Response, type?: 'blob'): Promise<unknown> =>
  type === 'blob' && response.ok ? response.blob() : parseAnswer(await response.text());

/** The app's way to the server's REST interface. Address and token come with the shell's hand-over. */
export function createRestClient(bridge: Pick<ShellBridge, 'on'>): RestClient {
  let host = '';
  let token = '';

  bridge.on('communication:data', (data) => {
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

  const onServer = (path: string) => new URL(host + path, location.href);

  async function request(
    method: string,
    address: URL,
    body: unknown,
    { responseType, timeout = TIMEOUT, signal }: CallOptions,
  ): Promise<RestAnswer> {
    const headers = new Headers();
    // The token is for the platform only, also when a full address is asked.
    if (token && address.origin === onServer('/').origin) headers.set('Authorization', `Bearer ${token}`);
    const isAsItIs = body === undefined || body instanceof FormData;
    if (!isAsItIs) headers.set('Content-Type', 'application/json');

    const ends = [signal, timeout > 0 ? AbortSignal.timeout(timeout) : undefined];
    try {
      const response = await fetch(String(address), {
        method,
        headers,
        body: isAsItIs ? body : JSON.stringify(body),
        signal: AbortSignal.any(ends.filter((end) => end !== undefined)),
      });
      const answer = {
        data: await read(response, responseType),
        status: response.status,
        headers: response.headers,
      };
      if (response.status < 200 || response.status >= 400) {
        throw new RestError(`The server answered ${response.status}.`, answer);
      }
      return answer;
    } catch (error) {
      throw error instanceof RestError ? error : new RestError(String(error));
    }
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
  };
}
