import type { Auth } from '../../core/auth/auth.ts';
import { readServerAddress } from '../../core/server/serverAddress.ts';
import type { Storage } from '../../core/storage/storage.ts';

interface Needs {
  auth: Pick<Auth, 'resetLoginInformation'>;
  storage: Pick<Storage, 'data' | 'getDefaults' | 'resetPushInfo'>;
}

/** The server that an entry means; an empty one means the build's own. Null when that is the present one anyway. */
export function wantedServer(
  entry: string,
  { data, getDefaults }: Needs['storage'],
): string | 'invalid' | null {
  const text = entry.trim() || getDefaults().credentials.hostname;
  if (!text || text === data.credentials.hostname) return null;
  const address = readServerAddress(text) ?? 'invalid';
  return address === data.credentials.hostname ? null : address;
}

/** Changes the server for the next start. Another server doesn't get the tokens of the former one. */
export function changeServer(address: string, { auth, storage }: Needs): void {
  const { data } = storage;
  const isSameServer = `${data.credentials.hostname}/`.startsWith(`${new URL(address).origin}/`);
  if (!isSameServer) {
    auth.resetLoginInformation();
    storage.resetPushInfo();
    data.serviceToken = '';
  }
  data.credentials = { hostname: address };
}
