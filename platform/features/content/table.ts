import type { ContentEntry } from '../../../src/protocol/contentManagement.ts';
import type { Records } from '../../core/records.ts';

/** A text in its languages. Its `_id` is the name that clients ask for. */
interface StoredContent {
  _id: string;
  entries: ContentEntry[];
}

export const openContents = (records: Records) => records.table<StoredContent>('contents');
