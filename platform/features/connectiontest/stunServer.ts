import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';

import type { IceServer } from './iceServer.ts';

const HEADER = 20;
const BINDING_REQUEST = 0x0001;
const BINDING_RESPONSE = 0x0101;
const MAGIC_COOKIE = 0x2112a442;
const XOR_MAPPED_ADDRESS = 0x0020;
const IPV4 = 1;

/**
 * The browser runs on this machine, and tells nobody of an address "seen from outside" that it knows as its own.
 * So it hears of another one that also leads here.
 */
const SEEN_FROM_OUTSIDE = Buffer.from([127, 0, 0, 2]);

function isBindingRequest(message: Buffer): boolean {
  return (
    message.length >= HEADER &&
    message.readUInt16BE(0) === BINDING_REQUEST &&
    message.readUInt16BE(2) === message.length - HEADER &&
    message.readUInt32BE(4) === MAGIC_COOKIE
  );
}

function answerTo(request: Buffer, port: number): Buffer {
  const answer = Buffer.alloc(HEADER + 12);
  answer.writeUInt16BE(BINDING_RESPONSE, 0);
  answer.writeUInt16BE(answer.length - HEADER, 2);
  request.copy(answer, 4, 4, HEADER);
  answer.writeUInt16BE(XOR_MAPPED_ADDRESS, HEADER);
  answer.writeUInt16BE(8, HEADER + 2);
  answer.writeUInt8(IPV4, HEADER + 5);
  answer.writeUInt16BE(port ^ (MAGIC_COOKIE >>> 16), HEADER + 6);
  answer.writeUInt32BE((SEEN_FROM_OUTSIDE.readUInt32BE() ^ MAGIC_COOKIE) >>> 0, HEADER + 8);
  return answer;
}

/** Tells each client where its packets come from. */
export function createStunServer(host: string): IceServer {
  let port = 0;
  let socket: Socket | undefined;
  return {
    async start() {
      const opened = createSocket('udp4');
      opened.on('error', (error) => console.error('STUN server:', error.message));
      opened.on('message', (message, from) => {
        if (isBindingRequest(message)) opened.send(answerTo(message, from.port), from.port, from.address);
      });
      opened.bind(port, host);
      await once(opened, 'listening');
      socket = opened;
      ({ port } = opened.address());
      return port;
    },
    stop() {
      socket?.close();
      socket = undefined;
    },
  };
}
