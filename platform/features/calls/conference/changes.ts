import type { StateUpdate } from '../../../../src/protocol/conference.ts';

type Fields = Record<string, unknown>;

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

/**
 * An update replaces a field or a list entry, and can't remove one. So a record that loses a field, or a list that
 * changes its length, is sent whole.
 */
function haveSameShape(before: Fields, after: Fields, path: string) {
  if (Array.isArray(before) !== Array.isArray(after)) return false;
  if (Array.isArray(before) && !canGrow(path)) return before.length === after.length;
  return Object.keys(before).every((key) => key in after);
}

/** The history only grows, and gets long: its new entries go alone. */
const canGrow = (path: string) => path === 'history';

/** The fewest updates that turn one state into the next. */
export function changes(before: unknown, after: unknown, path = ''): StateUpdate[] {
  if (Object.is(before, after)) return [];
  if (!isObject(before) || !isObject(after) || !haveSameShape(before, after, path))
    return [{ path, value: after }];
  return Object.keys(after).flatMap((key) => changes(before[key], after[key], path ? `${path}.${key}` : key));
}
