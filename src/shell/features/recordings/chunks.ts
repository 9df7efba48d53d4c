import { storedRecordings } from '../../../media/recordings/database.ts';
import type { Shell } from '../../core/shell.ts';
import { createEncryptionService } from './encryptionService.ts';

/** The plain media of one chunk. */
export type ReadChunk = (index: number) => Promise<Blob>;

/** How a job begins its log lines. */
interface Failures {
  reading(index: number): string;
  decrypting(index: number): string;
}

export const failAs = (text: string) => (cause: unknown) => {
  throw new Error(`Record-Service: ${text} ${String(cause)}`, { cause });
};

/** Lets `job` read a recording's chunks, one after the other. Its worker ends with it, or with `signal`. */
export async function withChunks<Result>(
  { service }: Pick<Shell, 'service'>,
  { id, failures, signal }: { id: string; failures: Failures; signal?: AbortSignal },
  job: (read: ReadChunk) => Promise<Result>,
): Promise<Result> {
  const done = new AbortController();
  const life = signal ? AbortSignal.any([signal, done.signal]) : done.signal;
  const decryptData = service(createEncryptionService).startDecryption(life);
  try {
    return await job(async (index) => {
      const data = await storedRecordings.chunk(id, index).catch(failAs(failures.reading(index)));
      life.throwIfAborted();
      return typeof data === 'string' ? decryptData(data).catch(failAs(failures.decrypting(index))) : data;
    });
  } finally {
    done.abort();
  }
}
