/** Nothing that opens an account, a call or a media server may stand in a log, however it got there. */

const SECRET_FIELD = /token|password|credential$|authorization|secret|encryptionkey|inviteid|invitationid/i;

const SECRETS_IN_TEXT: [RegExp, string][] = [
  [/(Bearer )[^\s"',]+/gi, '$1…'],
  [/((?:access_?token|token|password|inviteid|invitationid)["']?\s*[=:]\s*["']?)[^\s"'&,;}#]+/gi, '$1…'],
  [/(\/join\/[^\s/"'?#]+\/)[^\s/"'?#]+/gi, '$1…'],
  [/(\/reset\/)[^\s/"'?#]+/gi, '$1…'],
  [/(\/provide-service\/[^\s/"'?#]+\/)[^\s/"'?#]+/gi, '$1…'],
];

const blankText = (text: string): string =>
  SECRETS_IN_TEXT.reduce((blanked, [pattern, rest]) => blanked.replace(pattern, rest), text);

export function blankField(name: string, value: unknown): unknown {
  if (typeof value !== 'string') return value;
  // A call's id opens nothing; the invitation behind it does.
  if (name === 'joinID') return value.replace(/\/.+/, '/…');
  return value && SECRET_FIELD.test(name) ? '…' : blankText(value);
}

const isPlain = (value: unknown): value is object =>
  Array.isArray(value) || Object.getPrototypeOf(value ?? 0) === Object.prototype;

/** The value with its secrets blanked; live objects other than plain records stay what they are. */
export function blankSecrets(value: unknown, seen = new Map<unknown, unknown>()): unknown {
  if (typeof value === 'string') return blankText(value);
  if (!isPlain(value)) return value;
  const known = seen.get(value);
  if (known) return known;
  const copy: object = Array.isArray(value) ? [] : {};
  seen.set(value, copy);
  for (const [name, field] of Object.entries(value)) {
    Reflect.set(copy, name, typeof field === 'string' ? blankField(name, field) : blankSecrets(field, seen));
  }
  return copy;
}
