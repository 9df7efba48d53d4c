import { startDecryption } from '../../../media/recordings/backgroundCipher.ts';
import { decryptString } from '../../../media/recordings/cipher.ts';
import { uuid } from '../../../shared/uuid.ts';
import type { Shell } from '../../core/shell.ts';

/** Decrypts with the key that the signed-in user has at the moment. */
export function createEncryptionService({ auth, storage }: Pick<Shell, 'auth' | 'storage'>) {
  /** Stands in for a missing key, and opens nothing. In the user's record, the conference would record with it. */
  const invented = uuid();
  const keyInUse = () => auth.getCurrentUser().encryptionKey || invented;

  return {
    decryptString: (ciphertext: string) => decryptString(ciphertext, keyInUse()),
    /** Gives one job its `decryptData`, on a worker that ends with `signal`. */
    startDecryption: (signal: AbortSignal) =>
      startDecryption(keyInUse(), storage.data.config?.recording?.mime_type ?? '', signal),
  };
}
