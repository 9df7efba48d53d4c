import { storedRecordings, type RecordingMetadata } from '../../../media/recordings/database.ts';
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

interface ChunkUse {
  recording: Pick<RecordingMetadata, 'id' | 'isEncrypted'>;
  failures: Failures;
  signal?: AbortSignal;
}

/** Lets `job` read a recording's chunks. Its worker ends with it, or with `signal`. */
export async function withChunks<Result>(
  { service }: Pick<Shell, 'service'>,
  { recording: { id, isEncrypted }, failures, signal }: ChunkUse,
  job: (read: ReadChunks) => Promise<Result>,
): Promise<Result> {
  const done = new AbortController();
  const life = signal ? AbortSignal.any([signal, done.signal]) : done.signal;
  const decryptData = service(createEncryptionService).startDecryption(life);
  try {
    return await job(async (first, end) => {
      life.throwIfAborted();
      // On their way through the page the long texts would hold it up. Not every host lets a worker fetch them.
      const media = isEncrypted && (await decryptData({ id, first, end }).catch(() => undefined));
      if (media) return media;
      life.throwIfAborted();
      const chunks = await storedRecordings.chunks(id, first, end).catch(failAs(failures.reading(first)));
      const areTexts = chunks.every((data) => typeof data === 'string');
      return areTexts ? decryptData(chunks).catch(failAs(failures.decrypting(first))) : new Blob(chunks);
    });
  } finally {
    done.abort();
  }
}
