import type { MediaFile } from '../../../protocol/files.ts';
import { holds, isSame, merge } from '../../../shared/rules/versions.ts';
import { conflictsBetween, type Conflict } from './conflicts.ts';

/** What somebody is writing of a record. */
export interface Draft<Edited> {
  record: Edited;
  /** As it was when they began. */
  base: Edited;
  /** What they have sent without an answer. */
  sent: Edited[];
  /** Where somebody else has changed the same, and nobody has chosen yet. */
  conflicts: Conflict[];
}

/** The draft, when `theirs` is what the server has by now. `isOvertaken`: somebody else has changed the record. */
export function catchUp<Edited extends { avatar: MediaFile[] }>(
  draft: Draft<Edited>,
  theirs: Edited,
): Draft<Edited> & { isOvertaken: boolean } {
  const { record, base, sent } = draft;
  if (isSame(theirs, base)) return { ...draft, isOvertaken: false };
  const own = sent.findLast((attempt) => holds(theirs, attempt));
  const merged = merge(own ?? base, record, theirs);
  const conflicts = conflictsBetween(merged, merge(own ?? base, theirs, record));
  // There is room for one picture.
  if (merged.avatar.length > 1) {
    conflicts.push({ path: ['avatar'], mine: record.avatar, theirs: theirs.avatar });
    merged.avatar = record.avatar;
  }
  return { record: merged, base: theirs, sent: [], conflicts, isOvertaken: !own };
}
