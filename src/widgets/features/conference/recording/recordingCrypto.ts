import type { UserRecord } from '../../../../protocol/user.ts';
import { surely } from '../../../../shared/requests/surely.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';

/** The passphrase of the signed-in user's recordings. A second one would make the earlier recordings unreadable. */
export function createRecordingCrypto({
  createLogger,
  restClient,
  service,
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'createLogger' | 'restClient' | 'service' | 'shellBridge' | 'widgetsStore'>) {
  const { sendConferenceAction, isJoined } = service(createConference);
  let held: { userId: string; key: Promise<string> } | undefined;

  /** Reads the key from the server. The REST client parses answers that look like JSON, and a key may do so. */
  async function getUserEncryptionKey(signal?: AbortSignal): Promise<string> {
    const answer = await restClient.call('GET /api/users/me/encryptionKey', { signal });
    return typeof answer === 'string' ? answer : (JSON.stringify(answer ?? undefined) ?? '');
  }

  /** Resolves when the server has the key, which it takes without an answer. */
  async function updateUserEncryptionKey(encryptionKey: string): Promise<string> {
    if (!isJoined()) throw new Error('Outside a call the server takes no key.');
    const send = async () => {
      sendConferenceAction({
        name: 'update_user_encryption_key',
        params: { encryptionKey },
        destination: 'me',
      });
      throw new Error('The server has not got the key.');
    };
    await surely(send, { find: async (signal) => (await getUserEncryptionKey(signal)) === encryptionKey });
    return encryptionKey;
  }

  /**
   * Resolves with the user's key, and makes one if there is none. The shell is told of it, since without the key it
   * would list no recordings.
   */
  async function settle({ encryptionKey }: UserRecord): Promise<string> {
    if (encryptionKey) return encryptionKey;
    const key = (await getUserEncryptionKey()) || (await updateUserEncryptionKey(uuid()));
    shellBridge.send('update:encryptionKey', key);
    return key;
  }

  return {
    /**
     * Resolves with the key. Calls at the same time share one request, and after a failure the next call asks the
     * server again.
     */
    async validateEncryptionKey(): Promise<{ userId: string; key: string }> {
      const { user } = widgetsStore.getState().user.me;
      if (!user) throw new Error('Nobody is signed in.');
      if (held?.userId !== user._id) {
        const validation = { userId: user._id, key: settle(user) };
        held = validation;
        validation.key.catch((error: unknown) => {
          createLogger('Recording Actions').error(error);
          if (held === validation) held = undefined;
        });
      }
      return { userId: user._id, key: await held.key };
    },
  };
}
