import { inTime } from '../../../shared/pause.ts';
import { statusOf } from '../../app/server/restClient.ts';
import type { Widgets } from '../../app/widgets.ts';

/** Nobody waits longer for an empty form. What wasn't found out is asked the next time. */
const LONGEST_WAIT = 3000;

/** Whether the record that was asked for is deleted, or closed to this person by now. */
export const isGone = (error: unknown): boolean => [403, 404].includes(statusOf(error) ?? 0);

const isPlain = (value: unknown): value is Record<string, unknown> =>
  Object.prototype.toString.call(value) === '[object Object]';

/** A record names its files in its own way. */
const fileIn = (value: unknown): unknown =>
  isPlain(value) && (value.fileType || value.contentType) ? (value.id ?? value._id) : undefined;

const filesIn = (value: unknown): unknown[] =>
  Array.isArray(value) || isPlain(value) ? [fileIn(value), ...Object.values(value).flatMap(filesIn)] : [];

/** What was written in a record that is deleted. Its files went with it, and no other record may name them. */
export function withoutFilesOf<Written>(deleted: unknown, written: Written): Written {
  const gone = new Set(filesIn(deleted).filter(Boolean));
  const strip = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.filter((entry) => !gone.has(fileIn(entry))).map(strip);
    if (!isPlain(value)) return value;
    const left = Object.entries(value).filter(([, field]) => !gone.has(fileIn(field)));
    return Object.fromEntries(left.map(([name, field]) => [name, strip(field)]));
  };
  return strip(written) as Written;
}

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
  /** With a record that is no longer there. */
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
    keptWork.keep(`${kind} new`, { ...withoutFilesOf(base ?? loaded, written), sent: [] });
    keptWork.drop(`${kind} ${id}`);
  }
}
