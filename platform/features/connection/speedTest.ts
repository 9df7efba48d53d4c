import { randomUUID } from 'node:crypto';

import type { LiveFamily } from '../../core/live.ts';

const CHUNK_LENGTH = 1023;
const LARGEST_PROBE = 1024 * 1024;

/**
 * The client measures its line: it sends a probe, hears how long that took, and gets as many bytes back. No two answers
 * end alike, for clients that lose the line name the text that they heard last.
 */
export const speedTest: LiveFamily = (live) => {
  const uploads = new WeakMap<object, { bytes: number; start: number }>();
  live.open('connection:ping', (_, client) => client.emit('connection:pong', randomUUID()));
  live.open('>SPU', ({ data }, client) => {
    const bytes = typeof data === 'number' ? Math.min(data, LARGEST_PROBE) : 0;
    uploads.set(client, { bytes, start: performance.now() });
  });
  live.open('>SPE', (_, client) => {
    const upload = uploads.get(client);
    if (!upload) return;
    uploads.delete(client);
    client.emit('>SPD', Math.round(performance.now() - upload.start));
    client.emit('<SPU', randomUUID());
    for (let sent = 0; sent < upload.bytes; sent += 1024) {
      client.emit('<SPB', randomUUID().padEnd(CHUNK_LENGTH, 'B'));
    }
    client.emit('<SPE', randomUUID());
  });
};
