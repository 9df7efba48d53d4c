import { parseAnswer } from '../../../shared/parseAnswer.ts';
import { createCall, type Call } from '../../../shared/rest.ts';
import type { Storage } from '../storage.ts';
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
}

/** REST calls of the shell. They go to the configured server, with the sign-in token. */
export interface Http extends Insistence {
  call: Call<HttpOptions>;
}

const PATIENCE = 15_000;

interface Needs {
  storage: Pick<Storage, 'data'>;
  /** The server refused a request that carried the sign-in token. */
  onUnauthorized?: () => void;
}

export function createHttp({ storage, onUnauthorized }: Needs): Http {
  return {
    ...createInsistence(isRefusal),
    call: createCall<HttpOptions>(
      async ({ method, path, body }, { signal, timeout = PATIENCE, keepalive, trialToken }) => {
        const { credentials } = storage.data;
        const token = trialToken ?? storage.data.token;
        const headers = new Headers();
        if (token) headers.set('Authorization', `Bearer ${token}`);
        const isRaw = body instanceof Blob || body instanceof FormData;
        if (body !== undefined && !isRaw) headers.set('Content-Type', 'application/json;charset=utf-8');

        const limit = AbortSignal.timeout(timeout);
        let status = 0;
        let data: unknown;
        let isFine: boolean;
        try {
          const answer = await fetch(credentials.hostname + path, {
            method,
            keepalive,
            headers,
            body: body === undefined || isRaw ? body : JSON.stringify(body),
            signal: signal ? AbortSignal.any([signal, limit]) : limit,
          });
          status = answer.status;
          isFine = answer.ok;
          data = parseAnswer(await answer.text());
        } catch (error) {
          signal?.throwIfAborted();
          throw new HttpError(
            0,
            undefined,
            limit.aborted ? 'The server did not answer in time.' : String(error),
          );
        }
        if (isFine) return data;
        if (status === 401 && token && !trialToken) onUnauthorized?.();
        throw new HttpError(status, data);
      },
    ),
  };
}
