import type { HookRecord } from '../../../src/protocol/webhooks.ts';
import type { Records } from '../../core/records.ts';

export type StoredHook = HookRecord & { _id: string };

export const openHooks = (records: Records) => records.table<StoredHook>('hooks');
