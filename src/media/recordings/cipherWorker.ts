/*
 * Does the work of one task for each message and posts back its result, or the error as text. Only
 * encryption tasks have a `slice`.
 */
import { encryptPieces } from './cipher.ts';
import type { CipherAnswer, CipherTask } from './cipherMessages.ts';
import { decryptChunks } from './decryptChunks.ts';

const answer = (message: CipherAnswer<string[] | Blob>) => postMessage(message);

addEventListener('message', ({ data: task }: MessageEvent<CipherTask>) => {
  const work = 'slice' in task ? encryptPieces(task.slice, task.key) : decryptChunks(task);
  work.then(
    (result) => answer({ result }),
    (error: unknown) => answer({ failure: String(error) }),
  );
});
