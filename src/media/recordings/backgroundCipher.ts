import type { CipherAnswer, CipherTask, DecryptionTask } from './cipherMessages.ts';
// Inline: the apps' pages come from files, and a file may not start a worker by its address.
// oxlint-disable-next-line import/default -- the build makes it
import CipherWorker from './cipherWorker.ts?worker&inline';

/** A worker answers one task at a time. */
function ask<Result>(worker: Worker, task: CipherTask, signal?: AbortSignal): Promise<Result> {
  const answered = new AbortController();
  return new Promise<Result>((resolve, reject) => {
    const take = ({ data }: MessageEvent<CipherAnswer<Result>>) =>
      'result' in data ? resolve(data.result) : reject(new Error(data.failure));
    worker.addEventListener('message', take, answered);
    worker.addEventListener('error', ({ message }) => reject(new Error(message)), answered);
    signal?.addEventListener('abort', () => reject(signal.reason), answered);
    worker.postMessage(task, []);
  }).finally(() => answered.abort());
}

export function encryptData(slice: Blob, key: string): Promise<string[]> {
  const worker = new CipherWorker();
  return ask<string[]>(worker, { slice, key }).finally(() => worker.terminate());
}

/** Decrypts chunks into pieces of the media type `type`, on one worker that ends with `signal`. */
export function startDecryption(key: string, type: string, signal: AbortSignal) {
  let worker: Worker | undefined;
  signal.addEventListener('abort', () => worker?.terminate());
  let earlier: Promise<unknown> = Promise.resolve();
  return function decryptData(ciphertexts: DecryptionTask['ciphertexts']): Promise<Blob> {
    const piece = earlier.then(() => {
      signal.throwIfAborted();
      return ask<Blob>((worker ??= new CipherWorker()), { ciphertexts, key, type }, signal);
    });
    earlier = piece.catch(() => {});
    return piece;
  };
}
