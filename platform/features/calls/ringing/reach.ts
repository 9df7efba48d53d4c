import { forwardOf, reachNow } from '../../../core/people/onlineStatus.ts';
import type { StoredUser } from '../../../core/records.ts';

/** What becomes of a call to somebody. Calls that would go in a circle, or back to the caller, reach nobody. */
export function reachOf(
  callee: StoredUser,
  caller: Pick<StoredUser, '_id'>,
  find: (id: string) => StoredUser | undefined,
) {
  // Whether a client is there matters only once it rings.
  const { way } = reachNow(callee, { isConnected: true, find });
  if (way !== 'forward') return way;
  const passed = new Set([caller._id]);
  let forward = callee;
  for (let next: StoredUser | undefined = callee; next; next = forwardOf(next, find)) {
    if (passed.has(next._id)) return 'USERABSENCE';
    passed.add(next._id);
    forward = next;
  }
  return { forward };
}
