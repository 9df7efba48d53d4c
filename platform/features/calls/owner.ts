import type { Records } from '../../core/records.ts';
import type { StoredCall } from './table.ts';

/** Whose call it is, under the name and address that they have now. Of a deleted account those of that day are left. */
export function ownerOf({ users }: Pick<Records, 'users'>, { owner }: Pick<StoredCall, 'owner'>) {
  const { _id, name, email } = users.get(owner._id) ?? owner;
  return { _id, name, email };
}
