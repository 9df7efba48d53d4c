import type { WrittenNotes } from '../../../src/protocol/conference.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredCall } from '../calls/table.ts';
import { openCallRecords } from './table.ts';

/** The notes of a call stand in its record. Until somebody has entered it, they are what it was made with. */
export function createNotes({ records }: Pick<Platform, 'records'>) {
  const table = openCallRecords(records);

  function of({ _id, title, description, tags, plan }: StoredCall): WrittenNotes {
    const record = table.get(_id);
    if (!record) return { title, description, tags };
    // The notes of a scheduled call begin with the text of its invitation.
    const written = record.long_description || (plan ? description : '');
    return { title: record.title, description: written, tags: record.tags };
  }

  function write(call: StoredCall, { title, description, tags }: WrittenNotes) {
    const isNew = description !== of(call).description;
    table.change(call._id, { title, tags, ...(isNew && { long_description: description }) });
  }

  return {
    of,
    write,
    /** Fills only what is still empty. */
    add(call: StoredCall, added: WrittenNotes) {
      const { title, description, tags } = of(call);
      write(call, {
        title: title || added.title,
        description: description || added.description,
        tags: tags.length > 0 ? tags : added.tags,
      });
    },
    /** Its organizer has given a scheduled call another name. */
    rename: (callID: string, title: string) => void table.change(callID, { title }),
  };
}
