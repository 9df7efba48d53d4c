import { exceededWorkingHours, isAway } from '../../../../src/shared/rules/availability.ts';
import { forwardOf, takesNoCalls } from '../../../core/people/onlineStatus.ts';
import type { StoredUser } from '../../../core/records.ts';

type Reach = { forward: StoredUser } | 'USERABSENCE' | 'USERNOTPRESENT' | 'present';

/** What the callee's own settings make of a call to them. */
export function reachOf(
  callee: StoredUser,
  caller: Pick<StoredUser, '_id'>,
  find: (id: string) => StoredUser | undefined,
): Reach {
  const passed = new Set([caller._id, callee._id]);
  let last = callee;
  for (let next = forwardOf(last, find); next; next = forwardOf(last, find)) {
    if (passed.has(next._id)) return 'USERABSENCE';
    passed.add(next._id);
    last = next;
  }
  if (last !== callee) return { forward: last };

  if (isAway(callee.availability)) return 'USERABSENCE';
  return takesNoCalls(callee) || exceededWorkingHours(callee.availability) ? 'USERNOTPRESENT' : 'present';
}
