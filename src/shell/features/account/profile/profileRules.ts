import type { UserRecord } from '../../../../protocol/user.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { isValidPassword } from '../../../../shared/rules/passwordRule.ts';

export interface ProfileDraft {
  name: string;
  language: string;
  /** Present while the person chooses a new one. */
  password?: { old: string; new: string; repeated: string };
}

export const draftOf = ({ name = '', language = 'en' }: Partial<UserRecord>): ProfileDraft => ({
  name,
  language,
});

type Field = 'name' | 'email' | 'language' | 'oldPassword' | 'newPassword' | 'repeatedPassword' | 'form';

/** What is wrong, by the field that it stands under: a text key. `status` tells support more than the text does. */
export type Faults = Partial<Record<Field, string>> & { status?: number };

const fault = (name: string) => `views.profile.error.${name}`;

export function checkProfile({ name, password }: ProfileDraft): Faults {
  const faults: Faults = {};
  if (!name.trim()) faults.name = fault('nameCannotBeEmpty');
  if (!password) return faults;
  const isValid = isValidPassword(password.new);
  if (!password.old) faults.oldPassword = fault('provideOldPassword');
  if (!isValid) faults.newPassword = fault('invalidPassword');
  if (!isValid || password.new !== password.repeated) faults.repeatedPassword = fault('passwordNotEqual');
  return faults;
}

const serverFaults: Record<string, Faults> = {
  NAMEREQUIRED: { name: fault('nameCannotBeEmpty') },
  EMAILINVALID: { email: 'general.user.error.invalidEmailFormat' },
  EMAILINUSE: { email: fault('emailAlreadyInUse') },
  LANGUAGEREQUIRED: { language: fault('langCannotBeEmpty') },
};

/** Why the server didn't save it. */
export function judgeFailure(error: unknown): Faults {
  const { status, data } = error instanceof RequestError ? error : new RequestError(0);
  if (status === 0) return { form: 'general.label.systemNotReachable' };
  if (status === 403) return { form: fault('authenticationFailed') };
  const { errors } = fieldsOf(data);
  const unspecified = { form: fault('unspecified'), status };
  if (status >= 500 || !Array.isArray(errors) || errors.length === 0) return unspecified;
  const faults = errors.map((one) => serverFaults[String(fieldsOf(one).message)] ?? unspecified);
  return Object.assign({}, ...faults);
}
