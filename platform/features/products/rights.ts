/*
 * Checks whether a user may use a feature, and turns a missing entry into a refusal. `entitled`
 * settles who is signed in before it asks `hasRight`, which reads the features of the user's team.
 */
import type { Context } from 'hono';

import type { Platform } from '../../core/platform.ts';
import type { Records, StoredUser } from '../../core/records.ts';
import { forbidden, notFound, signedIn } from '../../core/request.ts';

type Right = 'PRODUCTS' | 'PRODUCTS_CARE';

/**
 * A team that is not found yields undefined, which the comparison turns into false.
 */
export const hasRight = ({ teams }: Records, { team }: StoredUser, right: Right) =>
  teams.get(team ?? '')?.features.includes(right) === true;

/** The signed-in user, whose team has the right; anybody else is refused. */
export function entitled(
  c: Context,
  platform: Pick<Platform, 'records' | 'signIns'>,
  right: Right,
): StoredUser {
  const user = signedIn(c, platform);
  if (!hasRight(platform.records, user, right)) throw forbidden();
  return user;
}

export function found<Entry>(entry: Entry | undefined): Entry {
  if (!entry) throw notFound();
  return entry;
}
