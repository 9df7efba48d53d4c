/*
 * Accepts a value whose `id` and `name` are both strings, even empty ones.
 */
import type { Party } from '../../../protocol/connection.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

export function isParty(value: unknown): value is Party {
  const { id, name } = fieldsOf(value);
  return typeof id === 'string' && typeof name === 'string';
}
