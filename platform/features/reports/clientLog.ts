import { appendFile, rename, stat } from 'node:fs/promises';
import { join } from 'node:path';

import type { Platform } from '../../core/platform.ts';

const LARGEST = 5 * 1024 * 1024;

/** What clients report, a line a report, in the data folder. One older file is kept. */
export function createClientLog({ settings }: Pick<Platform, 'settings'>) {
  const file = join(settings.data, 'clients.log');
  let queue = Promise.resolve();

  async function write(entry: unknown) {
    const size = await stat(file).then(
      (found) => found.size,
      () => 0,
    );
    if (size > LARGEST) await rename(file, `${file}.old`);
    await appendFile(file, `${JSON.stringify(entry)}\n`);
  }

  return {
    add(entry: unknown) {
      queue = queue.then(() => write(entry)).catch((error) => console.error('Client log:', error));
    },
    settled: () => queue,
  };
}
