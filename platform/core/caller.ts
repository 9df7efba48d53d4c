import type { IncomingMessage } from 'node:http';
import { isIPv6, type Socket } from 'node:net';

import type { Settings } from './platform.ts';

const plain = (address: string) => address.trim().replace(/^::ffff:/, '');

/** A person with one IPv6 address can use its whole network, so only the first half of the address counts. */
function shared(address: string): string {
  if (!isIPv6(address)) return address;
  const [head = [], tail = []] = address.split('::').map((part) => part.split(':'));
  const zeros = Array.from({ length: Math.max(8 - head.length - tail.length, 0) }, () => '0');
  return [...head, ...zeros, ...tail].slice(0, 4).join(':');
}

/** The address that a connection came from; none for a proxy, which speaks for many. */
export function peerOf({ remoteAddress = '' }: Pick<Socket, 'remoteAddress'>, proxy?: string) {
  const peer = plain(remoteAddress);
  return peer === proxy ? undefined : shared(peer);
}

/** The address that a request came from. Anybody can write a header: only the proxy's own, last entry counts. */
export function callerOf({ socket, headers }: IncomingMessage, { proxy }: Pick<Settings, 'proxy'>): string {
  const peer = plain(socket.remoteAddress ?? '');
  const forwarded =
    peer === proxy &&
    String(headers['x-forwarded-for'] ?? '')
      .split(',')
      .at(-1);
  return shared(forwarded ? plain(forwarded) : peer);
}

/** What a caller and its neighbours have in common: one stranger may own them all. */
export const neighbourhoodOf = (caller: string): string => caller.split(/[.:]/, 3).join('.');
