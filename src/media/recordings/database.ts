/** One recording on this device. Both apps and earlier versions of the client read these records: the names stay. */
export interface RecordingMetadata {
  id: string;
  /** The file's name. */
  name: string;
  ownerId: string;
  callId: string;
  created: Date;
  isEncrypted: boolean;
  /** `ownerId`, encrypted with the owner's key. A recording is shown only to people whose key opens this. */
  encryptionTest: string;
  /** The chunks have the numbers 0 to `chunkLength` - 1. */
  chunkLength: number;
  /** In milliseconds. The media themselves don't tell their duration. */
  recordingLength: number;
  /** In bytes, before encryption. */
  size: number;
  /** Only records of other versions have it. */
  mimeType?: string;
}

export interface RecordingChunk {
  recordingID: string;
  chunkNumber: number;
  /** One slice of the recorder, or one encrypted piece of a slice. */
  data: Blob | string;
}

const KEY_PATHS = { recordings: 'id', recordingChunks: ['recordingID', 'chunkNumber'] };

type Stores = Record<keyof typeof KEY_PATHS, IDBObjectStore>;

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('noxa', 4);
    // All stores are made at once, also by code that only reads: they can't be added later at this version.
    request.addEventListener('upgradeneeded', () => {
      for (const [name, keyPath] of Object.entries(KEY_PATHS)) {
        if (!request.result.objectStoreNames.contains(name))
          request.result.createObjectStore(name, { keyPath });
      }
    });
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(request.error));
  });
}

/** Runs `work` in one transaction and resolves when all of it is stored: a full disk shows only at the end. */
export async function inStores<Result>(
  mode: IDBTransactionMode,
  work: (stores: Stores) => Result,
): Promise<Result> {
  const database = await openDatabase().catch((cause: unknown) => {
    throw new Error(`Record-Service: Unable to open IndexedDB store. ${String(cause)}`, { cause });
  });
  try {
    const transaction = database.transaction(Object.keys(KEY_PATHS), mode);
    return await new Promise((resolve, reject) => {
      transaction.addEventListener('abort', () => reject(transaction.error));
      try {
        const result = work({
          recordings: transaction.objectStore('recordings'),
          recordingChunks: transaction.objectStore('recordingChunks'),
        });
        transaction.addEventListener('complete', () => resolve(result));
      } catch (error) {
        reject(error);
        transaction.abort();
      }
    });
  } finally {
    database.close();
  }
}

/**
 * The name of the lock that a window holds while it writes a recording. The browser frees it when that window is gone.
 */
const PEN = 'recording ';
const locks = (): LockManager | undefined => globalThis.navigator?.locks;

export const recordingsDatabase = {
  /** Nobody can delete the recording until `work` is done. */
  whileWriting: (id: string, work: () => Promise<void>): Promise<void> =>
    locks()?.request(PEN + id, work) ?? work(),
  /**
   * Chunks and counts are stored together, so that whatever a crash leaves behind can be played. Fails when the
   * recording is gone: nobody could open it without its beginning. The first chunk makes it, and fails when its id is
   * taken.
   */
  append: (recording: RecordingMetadata, chunks: RecordingChunk[]): Promise<void> =>
    inStores('readwrite', ({ recordings, recordingChunks }) => {
      const isNew = chunks[0]?.chunkNumber === 0;
      const known = recordings.count(recording.id);
      known.addEventListener('success', () => {
        if ((known.result === 0) !== isNew) recordings.transaction.abort();
      });
      for (const chunk of chunks) recordingChunks.put(chunk);
      recordings.put(recording);
    }),
};

const chunksOf = (id: string) => IDBKeyRange.bound([id, 0], [id, Infinity]);

const read = async <Result>(ask: (stores: Stores) => IDBRequest<Result>) =>
  (await inStores('readonly', ask)).result;

/** Reads recordings, to play, save or upload them. */
export const storedRecordings = {
  all: () => read<RecordingMetadata[]>(({ recordings }) => recordings.getAll()),
  get: (id: string) => read<RecordingMetadata | undefined>(({ recordings }) => recordings.get(id)),
  /** Counts the chunks without loading any. */
  countChunks: (id: string) => read(({ recordingChunks }) => recordingChunks.count(chunksOf(id))),
  /** The chunks from `first` up to `end`. Fails when one of them is missing. */
  async chunks(id: string, first: number, end: number): Promise<RecordingChunk['data'][]> {
    const range = IDBKeyRange.bound([id, first], [id, end - 1]);
    const chunks = await read<RecordingChunk[]>(({ recordingChunks }) => recordingChunks.getAll(range));
    if (chunks.length < end - first) throw new Error('A chunk is missing.');
    return chunks.map(({ data }) => data);
  },
  /** The ids of those that are still being written. */
  async running(): Promise<Set<string>> {
    const { held = [] } = (await locks()?.query()) ?? {};
    return new Set(held.flatMap(({ name }) => (name?.startsWith(PEN) ? name.slice(PEN.length) : [])));
  },
  /** Resolves when nothing more is written. */
  async isWhole(id: string, signal: AbortSignal): Promise<void> {
    await locks()?.request(PEN + id, { mode: 'shared', signal }, () => {});
  },
  /** Fails while it is being written. */
  async remove(id: string): Promise<void> {
    const remove = () =>
      inStores('readwrite', ({ recordings, recordingChunks }) => {
        recordingChunks.delete(chunksOf(id));
        recordings.delete(id);
      });
    await (locks()?.request(PEN + id, { ifAvailable: true }, (pen) => {
      if (!pen) throw new Error(`Record-Service: Recording (${id}) is still running.`);
      return remove();
    }) ?? remove());
  },
};
