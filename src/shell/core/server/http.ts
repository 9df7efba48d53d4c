import { loadCode } from '../../../shared/loadCode.ts';
import { exchange, type Answer } from '../../../shared/requests/exchange.ts';
import { createInsistence, type Insistence } from '../../../shared/requests/insistence.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { createCall, type Call, type Transport } from '../../../shared/requests/rest.ts';
import type { FormSending } from '../../../shared/requests/sendForm.ts';
import { hearServerTime } from '../../../shared/serverClock.ts';
import type { Storage } from '../storage/storage.ts';

export interface HttpOptions {
  signal: AbortSignal;
  /** Milliseconds that the server may take for its work, beyond what the body needs to get there. */
  timeout: number;
  /** The request goes on when the page is left. */
  keepalive: boolean;
  /** Goes out in place of the sign-in token. */
  trialToken: string;
  /** The answer is a file. */
  isFile: boolean;
  /** The server may answer with a page, as for an address that people also open themselves. */
  mayBePage: boolean;
  /** Tells how much of a form or a file has left, which may take as long as it moves. */
  onProgress(percent: number): void;
  /** Further ones, for a form whose progress is followed. */
  headers: Record<string, string>;
}

/** REST calls of the shell. They go to the configured server, with the sign-in token. */
export interface Http extends Insistence {
  call: Call<HttpOptions>;
  /** The same client, with which nothing goes out once `life` has ended. */
  during(life: AbortSignal): Http;
}

/** Makes the client of a way to the server. */
export const httpOver = (
  send: Transport<HttpOptions>,
  insistence: Insistence = createInsistence(),
): Http => ({
  ...insistence,
  call: createCall(send),
  during: (life) =>
    httpOver(async (request, options) => {
      life.throwIfAborted();
      return send(request, options);
    }, insistence),
});

interface Needs {
  storage: Pick<Storage, 'data'>;
  /** Its signal ends with the present sign-in. */
  signIn(): AbortSignal;
  /** The server refused a request that carried the sign-in token. */
  onUnauthorized?: () => void;
}

async function upload(form: FormData | Blob, sending: FormSending) {
  const { sendForm } = await loadCode(() => import('../../../shared/requests/sendForm.ts'));
  const answer = await sendForm(form, sending);
  sending.signal?.throwIfAborted();
  return answer;
}

async function ask(
  { method, url, token, body }: { method: string; url: string; token: string | null; body: unknown },
  { signal, timeout, keepalive, isFile, mayBePage }: Partial<HttpOptions>,
): Promise<Answer> {
  const headers = new Headers();
  if (token) headers.set('Authorization', `Bearer ${token}`);
  const isRaw = body instanceof Blob || body instanceof FormData;
  if (body !== undefined && !isRaw) headers.set('Content-Type', 'application/json;charset=utf-8');
  const sent = body === undefined || isRaw ? body : JSON.stringify(body);
  try {
    const request = { method, keepalive, headers, body: sent };
    return await exchange(url, request, { signal, timeout, isFile, mayBePage });
  } catch (error) {
    signal?.throwIfAborted();
    throw new RequestError(0, undefined, String(error));
  }
}

/** The content at any address, also one of the page's own. Only the configured server gets the sign-in token. */
export async function fetchFile(address: string, { data: stored }: Needs['storage']): Promise<Blob> {
  const url = new URL(address, location.href).href;
  const isOurs = url.startsWith(new URL(`${stored.credentials.hostname}/`, location.href).href);
  const request = { method: 'GET', url, token: isOurs ? stored.token : null, body: undefined };
  const { status, data } = await ask(request, { isFile: true });
  if (data instanceof Blob) return data;
  throw new RequestError(status, data);
}

export function createHttp({ storage, signIn, onUnauthorized }: Needs): Http {
  const send: Transport<HttpOptions> = async ({ method, path, body }, options) => {
    const { signal, trialToken, onProgress, headers } = options;
    const url = storage.data.credentials.hostname + path;
    const token = trialToken ?? storage.data.token;
    const answer: Partial<Answer> & Pick<Answer, 'status'> =
      onProgress && (body instanceof FormData || body instanceof Blob)
        ? await upload(body, { url, token, signal, onProgress, headers })
        : await ask({ method, url, token, body }, options);
    if (answer.headers) hearServerTime(answer.headers);
    const { status, data } = answer;
    if (status >= 200 && status < 300) return data;
    if (status === 401 && token && !trialToken) onUnauthorized?.();
    throw new RequestError(status, data);
  };
  return httpOver(async (request, options) => {
    const life = signIn();
    const answer = await send(request, options).catch((error: unknown) => {
      throw life.aborted ? life.reason : error;
    });
    // The person has changed meanwhile: code that waited for the answer must not go on in the next one's name.
    if (life.aborted && storage.data.token) throw life.reason;
    return answer;
  });
}
