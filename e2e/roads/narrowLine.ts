import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

import { onTestFinished } from 'vitest';

import type { LocalPlatform } from './localPlatform.ts';

const PACKET = 1400;
/** In bytes. A sender with more has to wait, as at the narrow end of a real line. */
const MOST_WAITING = 16 * PACKET;

/** One direction of the line. All connections share it: each sends a packet in turn. */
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
    // This connection goes to the end of the row.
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
      /** Neither end is told. */
      return () => {
        queues.delete(target);
        source.removeAllListeners().on('error', () => {});
        source.resume();
      };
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
  let hasSignal = true;
  const deaths: (() => void)[] = [];
  const server = createServer((page) => {
    if (!hasSignal) return void page.on('error', () => {}).resume();
    const there = connect(Number(port), hostname);
    deaths.push(up.lead(page, there), down.lead(there, page));
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => void server.close());
  return {
    end: { ...platform, address: `http://127.0.0.1:${(server.address() as AddressInfo).port}` },
    /** Narrows the line, in kbit/s and ms each way. */
    narrow(kilobits: number, delay: number) {
      for (const way of [up, down]) way.narrow(kilobits, delay);
    },
    /** All connections die without a word, and no other comes to anything until the way out. */
    enterLift() {
      hasSignal = false;
      for (const die of deaths.splice(0)) die();
    },
    leaveLift: () => void (hasSignal = true),
  };
}
