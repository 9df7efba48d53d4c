import type { SsoChanges, SsoMetadata, SsoOptions, SsoRecord } from '../../../protocol/singleSignOn.ts';
import { isWebAddress } from '../../../shared/links/links.ts';

export const EMAIL_FORMAT = 'urn:oasis:names:tc:SAML:1.1:nameid-format:emailAddress';

export const IDENTIFIER_FORMATS = [
  EMAIL_FORMAT,
  'urn:oasis:names:tc:SAML:1.1:nameid-format:unspecified',
  'urn:oasis:names:tc:SAML:1.1:nameid-format:X509SubjectName',
  'urn:oasis:names:tc:SAML:1.1:nameid-format:WindowsDomainQualifiedName',
  'urn:oasis:names:tc:SAML:2.0:nameid-format:entity',
  'urn:oasis:names:tc:SAML:2.0:nameid-format:persistent',
  'urn:oasis:names:tc:SAML:2.0:nameid-format:transient',
  'urn:oasis:names:tc:SAML:2.0:nameid-format:kerberos',
];

export const NEW_ID = 'newSSO';

/** A provider before anything was entered. */
export const newSSO = (server: string): SsoRecord => ({
  _id: NEW_ID,
  type: 'oidc',
  active: true,
  isOwnEmail: true,
  useFederation: false,
  adminsAllowed: false,
  metadata: {
    name: '',
    readableName: '',
    matchingIdentifier: 'nameID',
    entityID: '',
    idpMetadata: '',
    publicIDPCert: '',
    oidcClientId: '',
    oidcSecretId: '',
    oidcScope: 'openid',
    oidcAcrValues: '',
  },
  options: { entryPoint: '', issuer: server.replace(/^https?:\/\//, ''), identifierFormat: EMAIL_FORMAT },
});

/** What counts as chosen when the form opens: the type, and the format that its field then shows. */
export function firstChanges({ type, options }: SsoRecord): SsoChanges {
  if (!type) return { type: 'oidc' };
  return type === 'saml' && !options?.identifierFormat ? { options: { identifierFormat: EMAIL_FORMAT } } : {};
}

export type Switch = 'active' | 'isOwnEmail' | 'useFederation' | 'adminsAllowed';

/**
 * Switches that exclude each other. By the first a provider knows people by their e-mail address, by the second by
 * their id in the directory.
 */
const PARTNERS: Partial<Record<Switch, Switch>> = {
  isOwnEmail: 'useFederation',
  useFederation: 'isOwnEmail',
};

export function switchChanged(
  changes: SsoChanges,
  value: boolean,
  record: SsoRecord,
  field: Switch,
): SsoChanges {
  if (value === record[field] && !(field in changes)) return changes;
  const partner = PARTNERS[field];
  return { ...changes, [field]: value, ...(partner && value && { [partner]: false }) };
}

export type Group = 'metadata' | 'options';
export type TextField = Exclude<keyof SsoMetadata, 'ownCertValid' | 'IDPCertValid'> | keyof SsoOptions;

const textIn = (record: SsoChanges, group: Group, field: TextField) =>
  (record[group] as Partial<Record<TextField, string>> | undefined)?.[field];

/** A member of `metadata` or `options` with its new value; without a value, the stored one stays. */
export function changeText(
  changes: SsoChanges,
  group: Group,
  field: TextField,
  value: string | undefined,
): SsoChanges {
  const { [group]: before, ...others } = changes;
  const members = Object.entries({ ...before, [field]: value }).filter(([, text]) => text !== undefined);
  return members.length > 0 ? { ...others, [group]: Object.fromEntries(members) } : others;
}

/** A choice that was made and taken back is no change. */
export const selectChanged = (
  changes: SsoChanges,
  value: string,
  record: SsoRecord,
  group: Group,
  field: TextField,
) => changeText(changes, group, field, value === textIn(record, group, field) ? undefined : value);

/** What a field shows: what was typed, else what is stored. */
export const shownText = (record: SsoRecord, changes: SsoChanges, group: Group, field: TextField): string =>
  textIn(changes, group, field) ?? textIn(record, group, field) ?? '';

export const withChanges = (record: SsoRecord, changes: SsoChanges): SsoRecord => ({
  ...record,
  ...changes,
  metadata: { ...record.metadata, ...changes.metadata },
  options: { ...record.options, ...changes.options },
});

/** Without blanks that were pasted around an id or an address: nobody sees them, and nobody could sign in. */
export const trimmed = (changes: SsoChanges): SsoChanges =>
  JSON.parse(JSON.stringify(changes), (_, value: unknown) =>
    typeof value === 'string' ? value.trim() : value,
  ) as SsoChanges;

type Fault =
  | 'views.login.error.required'
  | `admin.sso.error.${'duplicate' | 'onlyNumbersAndLetters' | 'mustBeAnURL'}`;

/** A field that nobody touched is never missing. */
const verifyNotEmpty = (value?: string): Fault | undefined =>
  value === '' ? 'views.login.error.required' : undefined;

/** No two providers share a name, nor the text on their button. */
const verifyDuplicate = (
  value: string | undefined,
  field: TextField,
  others: SsoRecord[],
): Fault | undefined =>
  value && others.some((other) => textIn(other, 'metadata', field) === value)
    ? 'admin.sso.error.duplicate'
    : verifyNotEmpty(value);

interface FieldChecks {
  group: Group;
  field: TextField;
  isRequired?: boolean;
  isUnique?: boolean;
  isAddress?: boolean;
}

/** What is wrong with what was entered into a field, as a text key. */
export function faultOf(
  changes: SsoChanges,
  { group, field, isRequired, isUnique, isAddress }: FieldChecks,
  others: SsoRecord[],
): Fault | undefined {
  const value = textIn(changes, group, field);
  if (field === 'name' && /[^A-Za-z0-9]/.test(value ?? '')) return 'admin.sso.error.onlyNumbersAndLetters';
  if (isAddress && value && !isWebAddress(value)) return 'admin.sso.error.mustBeAnURL';
  if (isUnique) return verifyDuplicate(value, field, others);
  return isRequired ? verifyNotEmpty(value) : undefined;
}

const NOT_FOR_SAML = ['idpMetadata', 'oidcClientId', 'oidcSecretId', 'oidcScope', 'oidcAcrValues'];

/** Whether a new provider has all that its type needs. */
export function validateNewSSO({ type, metadata, options }: SsoRecord): boolean {
  if (!metadata || !options) return false;
  if (type === 'saml') {
    const needed = Object.entries(metadata).filter(([name]) => !NOT_FOR_SAML.includes(name));
    return [...needed, ...Object.entries(options)].every(([, value]) => Boolean(value));
  }
  const { name, readableName, matchingIdentifier, oidcClientId, oidcSecretId, oidcScope } = metadata;
  const needed = [name, readableName, matchingIdentifier, oidcClientId, oidcSecretId, oidcScope];
  return type === 'oidc' && [...needed, options.entryPoint].every(Boolean);
}

/** Year, month and day, and the time, without leading zeros. */
export function dateText(time: number): string {
  const date = new Date(time);
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('-');
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].join(':')}`;
}

const EXPIRED = -1;

/** When the server's own certificate ends: -1 once it has, and nothing where the server doesn't tell. */
export function ownCertValidOf({ metadata }: SsoRecord): string | typeof EXPIRED | undefined {
  const end = metadata?.ownCertValid;
  if (!end) return undefined;
  return end < Date.now() ? EXPIRED : dateText(end);
}
