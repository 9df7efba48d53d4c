import type { SsoRecord } from '../../../src/protocol/singleSignOn.ts';
import type { Records } from '../../core/records.ts';

export const openProviders = (records: Records) => records.table<SsoRecord>('signOnProviders');
