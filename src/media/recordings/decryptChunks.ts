import { decryptPieces } from './cipher.ts';
import type { DecryptionTask } from './cipherMessages.ts';
import { storedRecordings } from './database.ts';

/** The media of encrypted chunks, which it fetches itself when it is only told where they are. */
export async function decryptChunks({ ciphertexts, key, type }: DecryptionTask): Promise<Blob> {
  if (Array.isArray(ciphertexts)) return decryptPieces(ciphertexts, key, type);
  const { id, first, end } = ciphertexts;
  const chunks = await storedRecordings.chunks(id, first, end);
  if (!chunks.every((data) => typeof data === 'string')) throw new Error('Not all of them are encrypted.');
  return decryptPieces(chunks, key, type);
}
