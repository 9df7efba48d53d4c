import type { IncomingMessage } from 'node:http';

import type { Settings } from './platform.ts';

const plain = (address: string) => address.trim().replace(/^::ffff:/, '');

/** The address that a request came from. Anybody can write a header: only the proxy's own, last entry counts. */
export function callerOf({ socket, headers }: IncomingMessage, { proxy }: Pick<Settings, 'proxy'>): string {
  const peer = plain(socket.remoteAddress ?? '');
  const forwarded =
    peer === proxy &&
    String(headers['x-forwarded-for'] ?? '')
      .split(',')
      .at(-1);
  return forwarded ? plain(forwarded) : peer;
}
