import { randomUUID } from 'node:crypto';

import type { Party } from '../../../src/protocol/connection.ts';
import { createAttempts } from '../../core/limits/attempts.ts';
import type { Platform } from '../../core/platform.ts';
import type { Records, StoredUser } from '../../core/records.ts';
import { HOUR } from '../../core/time.ts';

interface MissedCall {
  _id: string;
  date: string;
}

export const openMissedCalls = (records: Records) => records.table<MissedCall>('missedCalls');

/** So many missed calls from one caller to one person are noted in an hour. */
const MOST_NOTED = 10;

/** Calls that nobody took. */
export function createMissedCalls({ notifications, records }: Pick<Platform, 'notifications' | 'records'>) {
  const missedCalls = openMissedCalls(records);
  const notes = createAttempts({ allowed: MOST_NOTED, blockFor: HOUR });
  return {
    all: () => missedCalls.all(),
    /** Notes a missed call. If the person called has an account, a notification says who called. */
    note({ id, name }: Party, called?: StoredUser) {
      const pair = JSON.stringify([id, called?._id]);
      if (notes.blockTime(pair) > 0) return;
      notes.failed(pair);
      missedCalls.save({ _id: randomUUID(), date: new Date().toISOString() });
      const user = records.users.where('email', id)[0]?._id;
      if (called) notifications.notify(called, 'missed_call', { partner: { id, name, user } });
    },
  };
}
