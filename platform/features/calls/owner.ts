import type { Records } from '../../core/records.ts';
import type { StoredCall } from './table.ts';

/**
 * The owner of a call, with their present name and address. If the account was deleted, these are the ones that the
 * call was made with.
 */
export function ownerOf({ users }: Pick<Records, 'users'>, call: StoredCall) {
  const { _id, name, email } = users.get(call.owner._id) ?? call.owner;
  return { _id, name, email };
}
