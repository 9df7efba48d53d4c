import { insistOn } from '../loadCode.ts';
import { isPage, parseAnswer } from './answers.ts';
import { ANEW, answers, changes, questions } from './openRequests.ts';

/** In ms. If nothing moves for so long, a request counts as lost. */
const PATIENCE = 15_000;
/** Files come over lines that pause longer, and are dear to begin again. */
const FILE_PATIENCE = 60_000;
/** Bytes a millisecond. `fetch` doesn't tell what has left: so slow a line may still be sending. */
const SLOWEST_LINE = 16;

export interface Waiting {
  /** Ends the request at once. */
  signal?: AbortSignal;
  /** Milliseconds that the server may take for its work; 0 waits without end. */
  timeout?: number;
  /** The answer is a file, unless the server refuses. */
  isFile?: boolean;
  /** Some servers answer it with a page of their own. */
  mayBePage?: boolean;
  /** Hears how many bytes of the answer have come, and of how many; 0 where the server doesn't say. */
  onProgress?(loaded: number, total: number): void;
}

export interface Answer {
  status: number;
  headers: Headers;
  data: unknown;
}

/** In ms. No page is so busy: when a limit is passed by more, the device has slept. */
const SLEEP = 5000;

function weigh(body: string | Blob | FormData | undefined): number {
  if (body instanceof FormData) return [...body.values()].reduce((sum, value) => sum + weigh(value), 0);
  return body instanceof Blob ? body.size : (body?.length ?? 0);
}

async function collect(
  { body }: Response,
  onMove: (loaded: number) => void,
): Promise<Uint8Array<ArrayBuffer>[]> {
  const pieces = [];
  const reader = body?.getReader();
  let loaded = 0;
  onMove(loaded);
  for (let next = await reader?.read(); next && !next.done; next = await reader?.read()) {
    onMove((loaded += next.value.length));
    pieces.push(next.value);
  }
  return pieces;
}

/**
 * Sends a request and reads its answer, for as long as something moves. It rejects when nobody can know whether the
 * server has done it.
 */
export async function exchange(
  url: string,
  request: { method: string; headers: Headers; body?: string | Blob | FormData; keepalive?: boolean },
  waiting: Waiting,
): Promise<Answer> {
  const { signal, timeout = PATIENCE, isFile, mayBePage, onProgress } = waiting;
  const limit = new AbortController();
  // What gives the server much to do is not asked twice.
  const isQuestion = request.method === 'GET' && timeout === PATIENCE;
  (isQuestion ? questions : changes).add(limit);
  let timer: ReturnType<typeof setTimeout> | undefined;
  let end = Infinity;
  const wait = (time: number) => {
    clearTimeout(timer);
    end = Date.now() + time;
    timer = setTimeout(() => limit.abort('The server did not answer in time.'), time);
  };
  if (timeout > 0) wait(timeout + weigh(request.body) / SLOWEST_LINE);
  try {
    const answer = await fetch(url, {
      ...request,
      signal: signal ? AbortSignal.any([signal, limit.signal]) : limit.signal,
    });
    const { status, ok, headers } = answer;
    if (questions.delete(limit)) answers.add(limit);
    // What is gone already was deleted as wished, perhaps by an earlier try whose answer got lost.
    if (request.method === 'DELETE' && status === 404) return { status: 204, headers, data: undefined };
    const follow = (loaded: number) => {
      wait(isFile ? FILE_PATIENCE : PATIENCE);
      onProgress?.(loaded, Number(headers.get('Content-Length')));
    };
    const pieces = await collect(answer, follow).catch((error) => {
      // The status alone says that the server refuses.
      if (status < 400 || signal?.aborted) throw error;
      return [];
    });
    if (isFile && ok) {
      const type = headers.get('Content-Type') ?? undefined;
      return { status, headers, data: new Blob(pieces, { type }) };
    }
    const decoder = new TextDecoder();
    const text = pieces.map((piece) => decoder.decode(piece, { stream: true })).join('') + decoder.decode();
    const data = parseAnswer(text);
    if (!mayBePage && isPage(status, data)) throw new Error('A page came instead of an answer.');
    return { status, headers, data };
  } catch (error) {
    signal?.throwIfAborted();
    const askAnew = () => exchange(url, request, waiting);
    if (limit.signal.reason === ANEW) return askAnew();
    // The device has slept, and its line may need a moment.
    if (isQuestion && Date.now() > end + SLEEP) return insistOn(askAnew);
    limit.signal.throwIfAborted();
    throw error;
  } finally {
    for (const list of [questions, answers, changes]) list.delete(limit);
    clearTimeout(timer);
  }
}
