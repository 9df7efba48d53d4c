import { isPage, parseAnswer } from './answers.ts';
import { changes, forms } from './openRequests.ts';

/** A line that carries nothing for so long is lost. */
const PATIENCE = 60_000;
/** In ms, once all has arrived: a server may look through a long video before it answers. */
const PATIENCE_FOR_ANSWER = 180_000;
/**
 * In ms. What rests for so long once there is a new line hangs on the former one, and holds up all else. On a weak line,
 * which uploads alone can silence, the last bytes and the answer take seconds.
 */
const PATIENCE_AFTER_LOSS = 10_000;

export interface FormSending {
  url: string;
  token: string | null;
  signal?: AbortSignal;
  headers?: Record<string, string>;
  onProgress(percent: number): void;
}

/** Posts a form, or plain bytes, for as long as it moves. The status is 0 when no answer of the server came. */
export function sendForm(
  form: FormData | Blob,
  sending: FormSending,
): Promise<{ status: number; data: unknown }> {
  const { url, token, signal, headers = {}, onProgress } = sending;
  return new Promise((resolve) => {
    signal?.throwIfAborted();
    // `fetch` cannot tell how much has been sent.
    const request = new XMLHttpRequest();
    const end = () => request.abort();
    let limit: ReturnType<typeof setTimeout> | undefined;
    const wait = (time: number) => {
      clearTimeout(limit);
      limit = setTimeout(end, time);
    };
    const doubt = () => wait(PATIENCE_AFTER_LOSS);
    wait(PATIENCE);
    signal?.addEventListener('abort', end);

    request.upload.addEventListener('progress', ({ loaded, total }) => {
      wait(PATIENCE);
      onProgress((loaded / total) * 100);
    });
    request.upload.addEventListener('load', () => wait(PATIENCE_FOR_ANSWER));
    changes.add(request);
    forms.add(doubt);
    request.addEventListener('loadend', () => {
      changes.delete(request);
      forms.delete(doubt);
      clearTimeout(limit);
      signal?.removeEventListener('abort', end);
      const { status, response } = request;
      const data = typeof response === 'string' ? parseAnswer(response) : response;
      resolve({ status: isPage(status, data) ? 0 : status, data });
    });

    request.open('POST', url);
    request.setRequestHeader('authorization', `Bearer ${token}`);
    request.setRequestHeader('X-Requested-With', 'XMLHttpRequest');
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    request.send(form);
  });
}
