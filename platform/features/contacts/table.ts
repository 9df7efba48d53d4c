import type { CustomField } from '../../../src/protocol/contacts.ts';
import type { Records } from '../../core/records.ts';

export const openCustomFields = (records: Records) => records.table<CustomField>('customFields');
