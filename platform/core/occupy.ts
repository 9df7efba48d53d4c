import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import Database from 'libsql';

import { fieldsOf } from './fieldsOf.ts';

/** A platform that was just told to stop needs a moment. */
const PATIENCE = 3000;

/**
 * Keeps every other platform off the folder, which would spoil the records, until the returned function is called. The
 * system itself holds the lock, so that it ends with the process, however that ends.
 */
export function occupy(folder: string): () => void {
  mkdirSync(folder, { recursive: true });
  const holder = join(folder, 'process');
  const lock = new Database(join(folder, 'lock'), { timeout: PATIENCE });
  try {
    // A journal on the disk would need space there.
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE');
  } catch (error) {
    lock.close();
    if (fieldsOf(error).code !== 'SQLITE_BUSY') throw error;
    const id = readFileSync(holder, 'utf8');
    const reason = `Another platform (process ${id}) uses the folder "${folder}". Set DATA to another one.`;
    throw new Error(reason, { cause: error });
  }
  try {
    writeFileSync(holder, String(process.pid));
  } catch {
    // On a full disk it works without this file.
  }
  return () => lock.close();
}
