import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

import { onTestFinished } from 'vitest';

import type { LocalPlatform } from './localPlatform.ts';

const PACKET = 1400;
/** Whoever sends more has to wait, as at the narrow end of a real line. */
const MOST_WAITING = 16 * PACKET;

/** One direction. All connections share it: each sends a packet in turn. */
function createWay() {
  /** Bytes a ms. */
  let rate = Infinity;
  let delay = 0;
  let isBusy = false;
  const queues = new Map<Socket, { source: Socket; packets: Buffer[] }>();

  function sendNext() {
    const [target, queue] = [...queues].find(([, { packets }]) => packets.length > 0) ?? [];
    isBusy = queue !== undefined;
    if (!target || !queue) return;
    const packet = queue.packets.shift()!;
    // To the end of the row.
    queues.delete(target);
    queues.set(target, queue);
    if (queue.packets.length * PACKET < MOST_WAITING) queue.source.resume();
    setTimeout(() => {
      setTimeout(() => target.destroyed || target.write(packet), delay);
      sendNext();
    }, packet.length / rate);
  }

  return {
    narrow(kilobits: number, ms: number) {
      rate = kilobits / 8;
      delay = ms;
    },
    lead(source: Socket, target: Socket) {
      const packets: Buffer[] = [];
      queues.set(target, { source, packets });
      source.on('data', (data: Buffer) => {
        for (let at = 0; at < data.length; at += PACKET) packets.push(data.subarray(at, at + PACKET));
        if (packets.length * PACKET >= MOST_WAITING) source.pause();
        if (!isBusy) sendNext();
      });
      const end = () => {
        queues.delete(target);
        target.destroy();
      };
      source.on('error', end).on('close', end);
    },
  };
}

/**
 * A line to the platform that pages, requests and sockets share, as on a phone. It is fast until it is narrowed. Give it
 * to `arrive` in the platform's place.
 */
export async function narrowLine(platform: LocalPlatform) {
  const { port, hostname } = new URL(platform.address);
  const [up, down] = [createWay(), createWay()];
  const server = createServer((page) => {
    const there = connect(Number(port), hostname);
    up.lead(page, there);
    down.lead(there, page);
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  return {
    end: { ...platform, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` },
    /** In kbit/s and ms, each way. */
    narrow(kilobits: number, delay: number) {
      for (const way of [up, down]) way.narrow(kilobits, delay);
    },
  };
}
