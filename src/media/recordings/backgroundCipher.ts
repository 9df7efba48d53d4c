import type { CipherAnswer, CipherTask } from './cipherMessages.ts';
// Inline: the apps' pages come from files, and a file may not start a worker by its address.
// oxlint-disable-next-line import/default -- the build makes it
import CipherWorker from './cipherWorker.ts?worker&inline';

/** One worker a task, ended with its answer. */
function inWorker<Result>(task: CipherTask): Promise<Result> {
  const worker = new CipherWorker();
  return new Promise<Result>((resolve, reject) => {
    worker.addEventListener('message', ({ data }: MessageEvent<CipherAnswer<Result>>) =>
      'result' in data ? resolve(data.result) : reject(new Error(data.failure)),
    );
    worker.addEventListener('error', ({ message }) => reject(new Error(message)));
    worker.postMessage(task, []);
  }).finally(() => worker.terminate());
}

export const encryptData = (slice: Blob, key: string) => inWorker<string[]>({ slice, key });

/** `type` is the media type that the piece gets. */
export const decryptData = (ciphertext: string, key: string, type: string) =>
  inWorker<Blob>({ ciphertext, key, type });
