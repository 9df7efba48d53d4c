import { vi } from 'vitest';

import { encryptPieces, encryptString } from '../../../media/recordings/cipher.ts';
import {
  storedRecordings,
  type RecordingChunk,
  type RecordingMetadata,
} from '../../../media/recordings/database.ts';

export const OWNER = { _id: 'me', email: 'me@x.de', role: 'expert', encryptionKey: 'key' } as const;

/** Puts a database in memory in the place of the device's. */
export function fakeRecordings() {
  const records = new Map<string, RecordingMetadata>();
  const chunks = new Map<string, RecordingChunk['data'][]>();
  vi.stubGlobal('indexedDB', {});
  vi.spyOn(storedRecordings, 'all').mockImplementation(async () => [...records.values()]);
  vi.spyOn(storedRecordings, 'get').mockImplementation(async (id) => records.get(id));
  vi.spyOn(storedRecordings, 'countChunks').mockImplementation(async (id) => chunks.get(id)?.length ?? 0);
  vi.spyOn(storedRecordings, 'remove').mockImplementation(async (id) => void records.delete(id));
  vi.spyOn(storedRecordings, 'chunks').mockImplementation(
    async (id, first, end) => chunks.get(id)?.slice(first, end) ?? [],
  );

  /** Its record says that it has no chunks, as after a crash. */
  async function add(
    id: string,
    pieces: string[],
    { isEncrypted = false, ownerId = 'me', key = 'key' } = {},
  ) {
    const slices = pieces.map((piece) => new Blob([piece]));
    const encrypted = await Promise.all(slices.map((slice) => encryptPieces(slice, key)));
    const recording = {
      id,
      name: `${id}.webm`,
      ownerId,
      callId: 'call',
      created: new Date(2024, 0, 1 + records.size),
      isEncrypted,
      encryptionTest: await encryptString(ownerId, key),
      chunkLength: 0,
      recordingLength: 6000,
      size: pieces.join('').length,
    };
    chunks.set(id, isEncrypted ? encrypted.flat() : slices);
    records.set(id, recording);
    return recording;
  }

  return { records, chunks, add };
}
