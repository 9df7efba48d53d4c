import { parseAnswer } from '../../../shared/requests/parseAnswer.ts';
import { createCall, type Call } from '../../../shared/requests/rest.ts';
import type { FormSending } from '../../../shared/requests/sendForm.ts';
import type { Storage } from '../storage/storage.ts';
import { createInsistence, type Insistence } from './insistence.ts';

export class HttpError extends Error {
  /** 0 when no answer came. */
  readonly status: number;
  readonly data: unknown;
  constructor(status: number, data: unknown, message = `HTTP ${status}`) {
    super(message);
    this.name = 'HttpError';
    this.status = status;
    this.data = data;
  }
}

/** The server has understood, and asking again would change nothing. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof HttpError &&
  error.status >= 400 &&
  error.status < 500 &&
  ![408, 429].includes(error.status);

export interface HttpOptions {
  signal: AbortSignal;
  timeout: number;
  /** The request goes on when the page is left. */
  keepalive: boolean;
  /** Goes out in place of the sign-in token. */
  trialToken: string;
  /** The answer is a file. Once it has begun, it may take as long as it moves. */
  isFile: boolean;
  /** Tells how much of a form or a file has left, which may take as long as it moves. */
  onProgress(percent: number): void;
  /** Further ones, for a form whose progress is followed. */
  headers: Record<string, string>;
}

/** REST calls of the shell. They go to the configured server, with the sign-in token. */
export interface Http extends Insistence {
  call: Call<HttpOptions>;
}

const PATIENCE = 15_000;
/** A file that is on its way is lost when nothing of it comes for so long. */
const SILENCE = 60_000;

interface Needs {
  storage: Pick<Storage, 'data'>;
  /** The server refused a request that carried the sign-in token. */
  onUnauthorized?: () => void;
}

async function upload(form: FormData | Blob, sending: FormSending) {
  const { sendForm } = await import('../../../shared/requests/sendForm.ts');
  return sendForm(form, sending);
}

async function exchange(
  { method, url, token, body }: { method: string; url: string; token: string | null; body: unknown },
  { signal, timeout = PATIENCE, keepalive, isFile }: Partial<HttpOptions>,
): Promise<{ status: number; data: unknown }> {
  const headers = new Headers();
  if (token) headers.set('Authorization', `Bearer ${token}`);
  const isRaw = body instanceof Blob || body instanceof FormData;
  if (body !== undefined && !isRaw) headers.set('Content-Type', 'application/json;charset=utf-8');

  const limit = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = (time: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => limit.abort(), time);
  };
  wait(timeout);
  try {
    const answer = await fetch(url, {
      method,
      keepalive,
      headers,
      body: body === undefined || isRaw ? body : JSON.stringify(body),
      signal: signal ? AbortSignal.any([signal, limit.signal]) : limit.signal,
    });
    const { status, ok } = answer;
    if (!isFile || !ok) return { status, data: parseAnswer(await answer.text()) };
    wait(SILENCE);
    const followed = new TransformStream({
      transform(piece, onward) {
        wait(SILENCE);
        onward.enqueue(piece);
      },
    });
    return { status, data: await new Response(answer.body?.pipeThrough(followed), answer).blob() };
  } catch (error) {
    signal?.throwIfAborted();
    throw new HttpError(
      0,
      undefined,
      limit.signal.aborted ? 'The server did not answer in time.' : String(error),
    );
  } finally {
    clearTimeout(timer);
  }
}

/** The content at any address, also one of the page's own. Only the configured server gets the sign-in token. */
export async function fetchFile(address: string, { data: stored }: Needs['storage']): Promise<Blob> {
  const url = new URL(address, location.href).href;
  const isOurs = url.startsWith(new URL(`${stored.credentials.hostname}/`, location.href).href);
  const request = { method: 'GET', url, token: isOurs ? stored.token : null, body: undefined };
  const { status, data } = await exchange(request, { isFile: true });
  if (data instanceof Blob) return data;
  throw new HttpError(status, data);
}

export function createHttp({ storage, onUnauthorized }: Needs): Http {
  return {
    ...createInsistence(isRefusal),
    call: createCall<HttpOptions>(async ({ method, path, body }, options) => {
      const { signal, trialToken, onProgress, headers } = options;
      const url = storage.data.credentials.hostname + path;
      const token = trialToken ?? storage.data.token;
      const { status, data } =
        onProgress && (body instanceof FormData || body instanceof Blob)
          ? await upload(body, { url, token, signal, onProgress, headers })
          : await exchange({ method, url, token, body }, options);
      if (status >= 200 && status < 300) return data;
      if (status === 401 && token && !trialToken) onUnauthorized?.();
      throw new HttpError(status, data);
    }),
  };
}
