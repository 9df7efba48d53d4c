import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { dataOf, RequestError } from '../../../../shared/requests/RequestError.ts';
import { refusalsOf } from '../../../components/records/faults.ts';

interface Fault {
  /** A text key. */
  text: string;
  /** Tells support more than the text does. */
  detail?: string;
}

const profile = (name: string) => `views.profile.error.${name}`;

const MESSAGES: Record<string, { field: string; text: string }> = {
  NAMEREQUIRED: { field: 'name', text: profile('nameCannotBeEmpty') },
  EMAILINVALID: { field: 'email', text: 'general.user.error.invalidEmailFormat' },
  EMAILINUSE: { field: 'email', text: profile('emailAlreadyInUse') },
  LANGUAGEREQUIRED: { field: 'language', text: profile('langCannotBeEmpty') },
  TEAMREQUIRED: { field: 'team', text: profile('pleaseProvideMainTeam') },
  ROLEREQUIRED: { field: 'role', text: profile('pleaseProvideRole') },
};

const REASONS: Record<string, string> = {
  USER_NOT_IN_TEAM: 'admin.user.error.userNotInTeam',
  TEAM_NOT_IN_SYSTEM: 'admin.user.error.teamNotInSystem',
  USER_NOT_IN_SYSTEM: 'admin.user.error.userNotInSystem',
  LastAdministrator: 'admin.user.error.lastAdministrator',
  OwnAccount: 'admin.user.error.ownAccount',
};

/** Says under the field what it takes, beside the server's own word. */
const HINTS: Record<string, string> = { PASSWORDINVALID: profile('invalidPassword') };

/** The editor's field for one of the server's. */
const fieldOf = (path: string) => (path === 'password' ? 'password1' : path);

/** Why the server didn't save a user, by field; what belongs to none stands under `form`. */
export function judgeRefusal(error: unknown): Record<string, Fault> {
  const { status, data } = error instanceof RequestError ? error : new RequestError(0);
  const unspecified = { text: profile('unspecified') };
  if (status === 403) return { form: { text: profile('authenticationFailed') } };
  if (status >= 500) return { form: { ...unspecified, detail: String(status) } };
  const refused = refusalsOf(error);
  if (refused.length > 0) {
    const faults: Record<string, Fault> = {};
    for (const { path, message } of refused) {
      const known = MESSAGES[message];
      faults[fieldOf(path)] = { text: HINTS[message] ?? '' };
      if (known) faults[known.field] = { text: known.text };
      else faults.form = { ...unspecified, detail: message };
    }
    return faults;
  }
  const { message, reason = message } = fieldsOf(data);
  if (typeof reason !== 'string') return { form: unspecified };
  const text = REASONS[reason];
  return text ? { form: { text } } : {};
}

/** Why the server kept a user who was to be deleted. */
export function judgeKept(error: unknown): string {
  const { message, reason = message } = fieldsOf(dataOf(error));
  return REASONS[String(reason)] ?? 'general.label.errorDuringDeletion';
}
