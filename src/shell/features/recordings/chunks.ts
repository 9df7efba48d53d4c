import { storedRecordings } from '../../../media/recordings/database.ts';
import type { Shell } from '../../core/shell.ts';
import { createEncryptionService } from './encryptionService.ts';

/** The plain media of the chunks from `first` up to `end`. */
export type ReadChunks = (first: number, end: number) => Promise<Blob>;

/** How a job begins its log lines. */
interface Failures {
  reading(index: number): string;
  decrypting(index: number): string;
}

export const failAs = (text: string) => (cause: unknown) => {
  throw new Error(`Record-Service: ${text} ${String(cause)}`, { cause });
};

/** Lets `job` read a recording's chunks. Its worker ends with it, or with `signal`. */
export async function withChunks<Result>(
  { service }: Pick<Shell, 'service'>,
  { id, failures, signal }: { id: string; failures: Failures; signal?: AbortSignal },
  job: (read: ReadChunks) => Promise<Result>,
): Promise<Result> {
  const done = new AbortController();
  const life = signal ? AbortSignal.any([signal, done.signal]) : done.signal;
  const decryptData = service(createEncryptionService).startDecryption(life);
  try {
    return await job(async (first, end) => {
      life.throwIfAborted();
      const chunks = await storedRecordings.chunks(id, first, end).catch(failAs(failures.reading(first)));
      const isEncrypted = chunks.every((data) => typeof data === 'string');
      return isEncrypted ? decryptData(chunks).catch(failAs(failures.decrypting(first))) : new Blob(chunks);
    });
  } finally {
    done.abort();
  }
}
