import { fieldsOf } from '../shared/checks/fieldsOf.ts';

/** The iOS app's refusals all have one name, and differ by their text. */
const BY_TEXT = [
  [/denied/i, 'NotAllowedError'],
  [/constraints not satisfied/i, 'OverconstrainedError'],
] as const;

/** The name that browsers give to the reason why no camera or microphone opened. */
export function refusalOf(error: unknown): string {
  const { name, message } = fieldsOf(error);
  const native = name === 'MediaStreamError' && BY_TEXT.find(([text]) => text.test(String(message)));
  return native ? native[1] : String(name);
}

const TROUBLES: Record<string, 'refused' | 'missing' | undefined> = {
  NotAllowedError: 'refused',
  SecurityError: 'refused',
  NotFoundError: 'missing',
  OverconstrainedError: 'missing',
};

export const troubleOf = (error: unknown) => TROUBLES[refusalOf(error)] ?? 'busy';
