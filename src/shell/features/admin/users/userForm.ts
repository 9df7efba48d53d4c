import type { ListedUser, OfferedIdentity, Team, UserForm } from '../../../../protocol/administration.ts';
import type { SsoRecord } from '../../../../protocol/singleSignOn.ts';
import type { Skill } from '../../../../protocol/skills.ts';
import type { CustomValue } from '../../../../protocol/user.ts';

const ROLE_TEXTS: Record<string, string> = {
  technician: 'technician',
  expert: 'expert',
  admin: 'administrator',
  'api-user': 'apiUser',
};

export const OFFERED_ROLES = Object.keys(ROLE_TEXTS);

/** A text key. */
export const roleText = (role: string) => `admin.addUser.option.${ROLE_TEXTS[role]}`;

export type Mode = 'new' | 'edit';

/** A user while somebody writes about them. */
export interface UserDraft {
  /** The record that it's about, as the server has it; an empty one for a new account. */
  stored: Partial<ListedUser>;
  mode: Mode;
  name: string;
  email: string;
  role: string;
  hasAdminPrivileges: boolean;
  language: string;
  isActive: boolean;
  /** Id of the main team. */
  team: string;
  /** The inputs for a password are open. */
  setsPassword: boolean;
  generatePassword: boolean;
  password1: string;
  password2: string;
  registrationMail: boolean;
  updateMail: boolean;
  includeQRCode: boolean;
  /** What was typed, by the provider's id. */
  identities: Record<string, string>;
  customValues: CustomValue[];
  /** Set until the next change, when a program's account became a person's. */
  wasApiUser: boolean;
}

export function draftOf(mode: Mode, user: Partial<ListedUser>): UserDraft {
  const isNew = mode === 'new';
  return {
    stored: user,
    mode,
    name: user.name ?? '',
    email: user.email ?? '',
    role: user.role ?? '',
    hasAdminPrivileges: user.hasAdminPrivileges === true,
    language: user.language ?? '',
    isActive: !user.inactiveSince,
    team: user.team ?? '',
    setsPassword: isNew,
    generatePassword: isNew,
    password1: '',
    password2: '',
    registrationMail: true,
    updateMail: false,
    includeQRCode: false,
    identities: {},
    customValues: user.customValues ?? [],
    wasApiUser: false,
  };
}

/** Whether a role has no main team and no language to choose, and gets no mails. */
export const isExempt = (role: string) => ['admin', 'api-user'].includes(role.toLowerCase());

/** A change with all that follows from it. */
export function changeUser(before: UserDraft, changes: Partial<UserDraft>): UserDraft {
  const next = { ...before, ...changes };
  const becomes = <Name extends keyof UserDraft>(name: Name, value: UserDraft[Name]) =>
    next[name] === value && before[name] !== value;

  const hasNewRole = next.role !== before.role;
  next.wasApiUser = hasNewRole && before.role === 'api-user';
  if (hasNewRole && isExempt(next.role)) next.generatePassword = false;
  if (becomes('setsPassword', false)) {
    Object.assign(next, { updateMail: false, generatePassword: false, includeQRCode: false });
    Object.assign(next, { password1: '', password2: '' });
  }
  if (becomes('generatePassword', true)) {
    if (next.mode === 'edit') next.updateMail = true;
    else next.registrationMail = true;
  }
  if (becomes('updateMail', false) || becomes('registrationMail', false)) next.generatePassword = false;
  return next;
}

/**
 * The draft for an account that was made although its answer got lost. Its password has been sent by mail, so it must not
 * change.
 */
export const madeDraft = (draft: UserDraft) =>
  draft.generatePassword ? changeUser(draft, { setsPassword: false }) : draft;

const LOCAL_PART = /^(?:[^<>()[\]\\.,;:\s@"]+(?:\.[^<>()[\]\\.,;:\s@"]+)*|"[^\n]+")$/;
const DOMAIN = /^(?:\[\d{1,3}\.\d{1,3}\.\d{1,3}\.\d{1,3}\]|(?:[a-z\d-]+\.)+[a-z]{2,})$/i;

function isEmail(text: string): boolean {
  const at = text.lastIndexOf('@');
  return at > 0 && LOCAL_PART.test(text.slice(0, at)) && DOMAIN.test(text.slice(at + 1));
}

/**
 * The faults of the form, as text keys by field. `ownEmail` is the address of the person who fills it in, which is in
 * use whatever it looks like.
 */
export function checkUser(draft: UserDraft, ownEmail?: string): Partial<Record<keyof UserDraft, string>> {
  const faults: Partial<Record<keyof UserDraft, string>> = {};
  const { name, email, role, language, team, password1, password2 } = draft;
  if (!name) faults.name = 'views.profile.error.nameCannotBeEmpty';
  if (!email) faults.email = 'views.profile.error.pleaseProvideMail';
  else if (email !== ownEmail && !isEmail(email)) faults.email = 'general.user.error.invalidEmailFormat';
  if (!role) faults.role = 'views.profile.error.pleaseProvideRole';
  if (draft.setsPassword && !draft.generatePassword && (!password1 || password1 !== password2)) {
    const fault = password1 && password2 ? 'passwordNotEqual' : 'providePassword';
    faults.password1 = faults.password2 = `views.profile.error.${fault}`;
  }
  if (isExempt(role)) return faults;
  if (!language) faults.language = 'views.profile.error.langCannotBeEmpty';
  if (!team) faults.team = 'views.profile.error.pleaseProvideMainTeam';
  return faults;
}

/** Where the person can have an identity of their own. */
export const offeredProviders = (providers: readonly SsoRecord[]) =>
  providers.filter(({ isOwnEmail, useFederation }) => isOwnEmail !== true && useFederation !== true);

interface Known {
  /** The record that is edited, or an empty one. */
  user: Partial<ListedUser>;
  teams: readonly Team[];
  /** Undefined until they have come. */
  providers?: readonly SsoRecord[];
  /** The skills of the main team. */
  skills: readonly Skill[];
}

/** An entry for each provider that is offered. Entries of other providers go back as they came. */
function identitiesOf({ identities }: UserDraft, { user, providers }: Known): OfferedIdentity[] | undefined {
  const { sso } = user;
  if (!providers) return sso;
  const offered = new Set(providers.map(({ _id }) => _id));
  return [
    ...(sso ?? []).filter(({ ssoID }) => !offered.has(ssoID)),
    ...providers.map(({ _id, metadata }) => ({
      ssoID: _id,
      ssoName: metadata.name,
      ssoIdentifier: metadata.matchingIdentifier,
      value: (identities[_id] ?? sso?.find(({ ssoID }) => ssoID === _id)?.value ?? '').trim(),
    })),
  ];
}

/** An entry for each skill that is listed. Values of other skills go back as they came. */
function valuesOf({ customValues }: UserDraft, { skills }: Known): CustomValue[] {
  const idOf = ({ _id }: Skill) => String(_id);
  const listed = new Set(skills.map(idOf));
  return [
    ...customValues.filter(({ id }) => !listed.has(String(id))),
    ...skills.map((skill) => ({
      id: skill._id,
      value: customValues.find(({ id }) => String(id) === idOf(skill))?.value ?? [],
    })),
  ];
}

/** The true date and reason stay, unless the switch was turned. */
function inactivityOf({ isActive }: UserDraft, { user }: Known) {
  if (isActive) return { inactiveSince: null, inactiveReason: null };
  const { inactiveSince, inactiveReason = null } = user;
  return inactiveSince
    ? { inactiveSince, inactiveReason }
    : { inactiveSince: new Date().toISOString(), inactiveReason: 'MANUALLY' };
}

const sharedFields = (draft: UserDraft, known: Known) => ({
  name: draft.name,
  email: draft.email,
  role: draft.role,
  hasAdminPrivileges: draft.hasAdminPrivileges,
  language: draft.language || 'en',
  generatePassword: draft.generatePassword,
  ...inactivityOf(draft, known),
});

const mainTeam = ({ team }: UserDraft, { teams }: Known) => teams.find(({ _id }) => _id === team);

/** In the names of skills, German goes by "ge". */
export const getTranslatedName = ({ name = '', translations = [] }: Skill, language: string): string =>
  translations.findLast(({ lang }) => lang === language || (lang === 'ge' && language === 'de'))?.name ||
  name;

export const teamsOf = ({ _id }: Partial<ListedUser>, teams: readonly Team[]): Team[] =>
  teams.filter(({ user }) => _id !== undefined && user?.includes(_id));

export function newUserBody(draft: UserDraft, known: Known): UserForm {
  const sso = identitiesOf(draft, known);
  const hasIdentity = draft.role === 'admin' && sso?.some(({ value }) => value !== '');
  const body = {
    ...sharedFields(draft, known),
    password: draft.password1,
    teams: teamsOf(known.user, known.teams),
  };
  if (isExempt(draft.role)) return hasIdentity ? { ...body, sso } : body;
  return {
    ...body,
    sso,
    team: mainTeam(draft, known),
    registrationMail: draft.registrationMail,
    includeQRCode: draft.includeQRCode,
  };
}

export function editedUserBody(draft: UserDraft, known: Known): UserForm & { _id: string } {
  const { setsPassword, generatePassword, updateMail, includeQRCode } = draft;
  const body: UserForm & { _id: string } = {
    _id: known.user._id ?? '',
    ...sharedFields(draft, known),
    sso: identitiesOf(draft, known),
  };
  if (setsPassword && !generatePassword) body.password = draft.password1;
  if (isExempt(draft.role)) return body;
  Object.assign(body, { team: mainTeam(draft, known), customValues: valuesOf(draft, known) });
  if (updateMail)
    Object.assign(body, { updateMail, ...((setsPassword || generatePassword) && { includeQRCode }) });
  return body;
}
