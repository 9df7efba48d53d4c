import type { RecordingMetadata, recordingsDatabase } from './database.ts';

interface Needs {
  database: Pick<typeof recordingsDatabase, 'append'>;
  encrypt(slice: Blob): Promise<string[]>;
  /** Nothing is written from then on: a gap would spoil all that follows it. */
  onFailure(): void;
}

/** Stores the slices of one recording as they come, each after the one before. */
export function createRecordingWriter(first: RecordingMetadata, { database, encrypt, onFailure }: Needs) {
  let written: Promise<RecordingMetadata> | undefined;

  const failAs = (text: string) => (cause: unknown) => {
    throw new Error(`Record-Service: ${text} ${String(cause)}`, { cause });
  };

  async function append(
    before: RecordingMetadata,
    slice: Blob,
    pieces: (Blob | string)[],
    recordingLength: number,
  ) {
    const { id: recordingID, chunkLength, size } = before;
    const after = {
      ...before,
      recordingLength,
      chunkLength: chunkLength + pieces.length,
      size: size + slice.size,
    };
    const chunks = pieces.map((data, place) => ({ recordingID, chunkNumber: chunkLength + place, data }));
    await database.append(after, chunks);
    return after;
  }

  return {
    write(slice: Blob): void {
      // An empty first slice means that nothing was recorded.
      if (!written && slice.size === 0) return;
      const recordingLength = Date.now() - first.created.getTime();
      const failure = written
        ? `Failed to save ${first.isEncrypted ? 'encrypted ' : ''}recording chunk.`
        : 'Failed to initialize recording.';
      // This doesn't wait for the slice before: a busy device would fall behind, and a crash take all that waits.
      const pieces = first.isEncrypted ? encrypt(slice) : Promise.resolve([slice]);
      // A failure is handled below, once it is this slice's turn.
      pieces.catch(() => {});
      written = (written ?? Promise.resolve(first)).then((before) =>
        pieces.then((ready) => append(before, slice, ready, recordingLength)).catch(failAs(failure)),
      );
      written.catch(onFailure);
    },
    /** Resolves when every slice so far is stored. */
    async finish(): Promise<void> {
      await written;
    },
  };
}
