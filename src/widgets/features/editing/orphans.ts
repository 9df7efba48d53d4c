import { inTime } from '../../../shared/pause.ts';
import { isGone } from '../../../shared/requests/RequestError.ts';
import { withoutGoneFiles } from '../../../shared/rules/drafts.ts';
import type { Widgets } from '../../app/widgets.ts';

/** In ms, for the server to tell whether a record is gone. If it doesn't, it is asked the next time. */
const LONGEST_WAIT = 3000;

/** The ids of the records of this kind in which somebody has begun to write. */
function begunEdits({ names }: Pick<Widgets['keptWork'], 'names'>, kind: string): string[] {
  const edits = names().map((name) => name.split(' '));
  return edits.flatMap(([what, id, ...more]) =>
    what === kind && id && id !== 'new' && more.length === 0 ? id : [],
  );
}

interface Edit {
  /** What the edit began from; each editor has its own word for it. */
  base: unknown;
  loaded: unknown;
  /** Conflicts with a record that is no longer there. */
  conflicts: unknown;
}

/**
 * Nobody can open an edit again whose record a colleague has deleted meanwhile. What was written in it is then the draft of
 * a new record, unless there is one already. `get` asks the server for the record.
 */
export async function adoptOrphan(
  keptWork: Pick<Widgets['keptWork'], 'names' | 'find' | 'keep' | 'drop'>,
  kind: string,
  get: (id: string) => Promise<unknown>,
): Promise<void> {
  for (const id of begunEdits(keptWork, kind)) {
    if (keptWork.find(`${kind} new`)) return;
    const hasGone = await inTime(
      get(id).then(() => false, isGone),
      LONGEST_WAIT,
    );
    const edit = hasGone && keptWork.find<Edit>(`${kind} ${id}`);
    if (!edit) continue;
    const { base, loaded, conflicts: _, ...written } = edit;
    keptWork.keep(`${kind} new`, {
      ...withoutGoneFiles(written, base ?? loaded),
      sent: [],
      isOrphan: true,
    });
    keptWork.drop(`${kind} ${id}`);
  }
}
