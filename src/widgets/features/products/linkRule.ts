import type { LinkButton } from '../../../protocol/products.ts';

const SCHEME = '(?:(?:https?|ftp):)?//';
const USER = String.raw`\S+@`;
const PRIVATE_RANGE = String.raw`(?:10|127|169\.254|192\.168|172\.(?:1[6-9]|2\d|3[01]))\.`;
const FIRST_NUMBER = String.raw`(?:[1-9]\d?|1\d\d|2[01]\d|22[0-3])`;
const INNER_NUMBER = String.raw`(?:1?\d{1,2}|2[0-4]\d|25[0-5])`;
const LAST_NUMBER = String.raw`(?:[1-9]\d?|1\d\d|2[0-4]\d|25[0-4])`;
const PUBLIC_ADDRESS = String.raw`(?!${PRIVATE_RANGE})${FIRST_NUMBER}(?:\.${INNER_NUMBER}){2}\.${LAST_NUMBER}`;
const LETTERS = String.raw`a-z\u00a1-\uffff`;
const LABEL = `[${LETTERS}0-9](?:[${LETTERS}0-9_-]{0,62}[${LETTERS}0-9])?`;
const HOST_NAME = String.raw`(?:${LABEL}\.)+[${LETTERS}]{2,}\.?`;

/** Which addresses a link button may have. */
export const URLREGEXP = new RegExp(
  String.raw`^(?=\S+$)(?:${SCHEME})?(?:${USER})?(?:${PUBLIC_ADDRESS}|${HOST_NAME})(?::\d{2,5})?(?:[/?#]\S*)?$`,
  'i',
);

export const isValidLinkButton = ({ label, url }: LinkButton): boolean =>
  Boolean(label) && URLREGEXP.test(url);

/** What a link button opens. The rule lets a script pass as a user's name, and a bare host would be a page of the app. */
export function addressToOpen(url: string): string | undefined {
  const prefix = url.startsWith('//') ? 'https:' : 'https://';
  try {
    return new URL(/^(?:https?|ftp):\/\//i.test(url) ? url : prefix + url).href;
  } catch {
    return undefined;
  }
}
