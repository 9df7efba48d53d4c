import { randomBytes } from 'node:crypto';
import { appendFileSync, existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';

import type Database from 'libsql';

const MEGABYTE = 1024 * 1024;
const SIZE = 32 * MEGABYTE;
/** So many parts go to the records. The database's journal needs the rest of the reserve. */
const PARTS = 7;
const PART = 4 * MEGABYTE;

/** Room for thousands of records, so that calls and changes go on for a while when the disk is full. */
export function createReserve(folder: string, database: Database.Database) {
  const file = join(folder, 'reserve');
  return {
    fill() {
      if (existsSync(file)) return;
      try {
        // Some disks give no room to zeros.
        const piece = randomBytes(MEGABYTE);
        for (let size = 0; size < SIZE; size += MEGABYTE) appendFileSync(file, piece);
      } catch {
        rmSync(file, { force: true });
      }
    },
    /** Turns the file into free pages of the database, which no upload can take. False when the reserve is used up. */
    open(): boolean {
      if (!existsSync(file)) return false;
      rmSync(file);
      console.error('The disk is full. Records go into a reserve of 32 MB from now on: make space soon.');
      try {
        database.exec('CREATE TABLE reserve (room)');
        for (let part = 0; part < PARTS; part++) {
          database.exec(`INSERT INTO reserve VALUES (zeroblob(${PART}))`);
        }
      } catch {
        // Something else has taken the room.
      }
      database.exec('DROP TABLE IF EXISTS reserve');
      return true;
    },
  };
}
