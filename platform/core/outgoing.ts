import { unescape } from 'node:querystring';

const PATIENCE = 5000;

/** An address that this platform may ask, if the text is one. */
export function webAddress(text: string): URL | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined;
  return url && /^https?:$/.test(url.protocol) ? url : undefined;
}

/** Asks a server that an administrator named. It gets five seconds for all of its answer. */
export async function ask(address: string, { signal, ...options }: RequestInit = {}): Promise<Response> {
  const url = webAddress(address);
  if (!url) throw new Error(`"${address}" is no address of the web.`);
  const headers = new Headers(options.headers);
  const account = [url.username, url.password].map((part) => unescape(part)).join(':');
  // `fetch` refuses an address that holds them.
  [url.username, url.password] = ['', ''];
  if (account !== ':' && !headers.has('Authorization'))
    headers.set('Authorization', `Basic ${Buffer.from(account).toString('base64')}`);
  const limit = AbortSignal.timeout(PATIENCE);
  return fetch(url, { ...options, headers, signal: signal ? AbortSignal.any([signal, limit]) : limit });
}
