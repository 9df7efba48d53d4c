import type { Platform } from '../../core/platform.ts';
import { DAY, HOUR, steadyNow } from '../../core/time.ts';
import { createFileStore } from './fileStore.ts';

interface FormerFile {
  _id: string;
  /** When its record was changed. */
  since: number;
  isDeleted?: boolean;
}

/**
 * The files that a record has named until lately. People who are in the middle of an instruction, or read a product,
 * see it as it was when they opened it: for a day its files stay readable, though they are deleted.
 */
export function createFormerFiles({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const fileStore = service(createFileStore);
  const table = records.table<FormerFile>('formerFiles');

  /**
   * The table is looked through once an hour at most: a long instruction is deleted file by file, and each asks for it.
   */
  let nextLook = 0;

  async function tidy() {
    if (steadyNow() < nextLook) return;
    nextLook = steadyNow() + HOUR;
    for (const { _id, since, isDeleted } of table.all()) {
      if (since > steadyNow() - DAY) continue;
      table.remove(_id);
      if (isDeleted) await fileStore.remove(_id);
    }
  }
  tidy().catch(console.error);

  return {
    /** Has to be called after a record was stored or deleted, with the ids that it named before. */
    follow(before: string[], after: string[]) {
      for (const id of after) if (table.get(id)) table.remove(id);
      for (const _id of before) if (!after.includes(_id)) table.save({ _id, since: steadyNow() });
    },
    async remove(id: string) {
      if (!table.change(id, { isDeleted: true })) await fileStore.remove(id);
      await tidy();
    },
  };
}
