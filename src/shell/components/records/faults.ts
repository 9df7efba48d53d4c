import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { UnknownOutcome } from '../../../shared/requests/deliver.ts';
import { dataOf, statusOf } from '../../../shared/requests/RequestError.ts';
import type { TextOrKey } from '../../core/texts/texts.ts';

/** What is wrong, by the field that it stands under. */
export type Faults = Partial<Record<string, string>>;

export const isForbidden = (error: unknown) => statusOf(error) === 403;

/**
 * The text key for a failure in the administration. Rights may go while a screen is open, and so may the sign-in: then no
 * further try helps.
 */
export function failureText<Text extends string>(error: unknown, usual: TextOrKey<Text>): string {
  if (isForbidden(error)) return 'general.label.error.forbidden';
  if (error instanceof UnknownOutcome) return 'general.label.error.unanswered';
  const isSignedOut = statusOf(error) === 401;
  return isSignedOut ? 'service.connection.toast.sessionExpired' : usual;
}

interface Refusal {
  /** Name of the field. */
  path: string;
  /** In upper case: "TEAM_NAME_IN_USE". */
  message: string;
}

/** The fields that the server refused, whether it sent them as a list or by name. */
export function refusalsOf(error: unknown): Refusal[] {
  const { errors } = fieldsOf(dataOf(error));
  const entries = Array.isArray(errors) ? errors.entries() : Object.entries(fieldsOf(errors));
  return [...entries].map(([name, entry]: [number | string, unknown]) => {
    const { path = name, message = '' } = fieldsOf(entry);
    return { path: String(path), message: String(message) };
  });
}
