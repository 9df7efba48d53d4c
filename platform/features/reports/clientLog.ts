import { appendFile, rename, stat } from 'node:fs/promises';
import { join } from 'node:path';

import type { Platform } from '../../core/platform.ts';

const LARGEST = 5 * 1024 * 1024;

/** What clients report, a line a report, in the data folder. One older file is kept. */
export function createClientLog({ settings }: Pick<Platform, 'settings'>) {
  const file = join(settings.data, 'clients.log');
  let queue = Promise.resolve();
  let unwritten = 0;

  async function write(line: string) {
    const size = await stat(file).then(
      (found) => found.size,
      () => 0,
    );
    if (size > LARGEST) await rename(file, `${file}.old`);
    await appendFile(file, line);
  }

  return {
    add(entry: unknown) {
      const line = `${JSON.stringify(entry)}\n`;
      // What comes faster than the disk takes it is lost, rather than kept in memory.
      if (unwritten + line.length > LARGEST) return;
      unwritten += line.length;
      queue = queue
        .then(() => write(line))
        .catch((error) => console.error('Client log:', error))
        .finally(() => (unwritten -= line.length));
    },
    settled: () => queue,
  };
}
