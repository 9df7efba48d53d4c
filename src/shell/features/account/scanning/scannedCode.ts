/** Two runs of letters, digits and "-_=" with a dot between, and then perhaps more that may hold ".+/" too. */
const SIGN_IN_CODE = /^[\w=-]+\.[\w=-][\w=.+/-]*$/;

type ScannedCode = { signIn: string } | { link: string } | null;

/** What a scanned text is good for: signing in, or opening a page of the client. */
export function judgeCode(text: string, scheme: string): ScannedCode {
  if (SIGN_IN_CODE.test(text)) return { signIn: text };
  const protocol = URL.canParse(text) ? new URL(text).protocol : '';
  return ['http:', 'https:', `${scheme}:`].includes(protocol) ? { link: text } : null;
}
