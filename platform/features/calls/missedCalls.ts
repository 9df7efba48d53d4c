import { randomUUID } from 'node:crypto';

import type { Party } from '../../../src/protocol/connection.ts';
import type { Platform } from '../../core/platform.ts';
import type { Records, StoredUser } from '../../core/records.ts';

interface MissedCall {
  _id: string;
  date: string;
}

export const openMissedCalls = (records: Records) => records.lastingTable<MissedCall>('missedCalls');

/** Calls that nobody took. */
export function createMissedCalls({ notifications, records }: Pick<Platform, 'notifications' | 'records'>) {
  const missedCalls = openMissedCalls(records);
  return {
    all: () => missedCalls.all(),
    /** Whoever has an account reads later who called; a guest has none. */
    note({ id, name }: Party, called?: StoredUser) {
      missedCalls.save({ _id: randomUUID(), date: new Date().toISOString() });
      if (called) notifications.notify(called, 'missed_call', { partner: { id, name } });
    },
  };
}
