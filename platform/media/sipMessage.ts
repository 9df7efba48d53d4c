export interface SipRequest {
  method: string;
  uri: string;
  headers: Map<string, string[]>;
  body: string;
}

const compactNames: Record<string, string> = {
  c: 'content-type',
  f: 'from',
  i: 'call-id',
  l: 'content-length',
  m: 'contact',
  t: 'to',
  v: 'via',
  x: 'session-expires',
};

const neededHeaders = ['via', 'from', 'to', 'call-id', 'cseq'];

/** Null for anything that is not a complete request: a response, a fragment, noise. */
export function parseRequest(text: string): SipRequest | null {
  const headEnd = text.indexOf('\r\n\r\n');
  if (headEnd < 0) return null;
  const [firstLine = '', ...lines] = text
    .slice(0, headEnd)
    .replaceAll(/\r\n[ \t]+/g, ' ')
    .split('\r\n');
  const [, method, uri] = /^([A-Z]+) (\S+) SIP\/2\.0$/.exec(firstLine) ?? [];
  if (!method || !uri) return null;

  const headers = new Map<string, string[]>();
  for (const line of lines) {
    const [, name, value] = /^([\w.!%*+`'~-]+)[ \t]*:(.*)$/s.exec(line) ?? [];
    // A bare CR or LF in a value would split the answer that repeats it.
    if (!name || value === undefined || /[\r\n]/.test(value)) return null;
    const key = compactNames[name.toLowerCase()] ?? name.toLowerCase();
    const values = headers.get(key);
    if (values) values.push(value.trim());
    else headers.set(key, [value.trim()]);
  }
  if (neededHeaders.some((name) => !headers.get(name)?.[0])) return null;
  return { method, uri, headers, body: text.slice(headEnd + 4) };
}

export function header(request: SipRequest, name: string): string {
  return request.headers.get(name)?.[0] ?? '';
}

/** The user part of an address: the account of `sip:user@host:port`, or the room that is dialled. */
export function userOf(uri: string): string {
  return /^sips?:([^@;:]+)@/i.exec(uri)?.[1] ?? '';
}

/** An address with a tag belongs to a call that exists. */
export const hasTag = (address: string) => /;\s*tag=/i.test(address);

const reasons = {
  100: 'Trying',
  200: 'OK',
  400: 'Bad Request',
  401: 'Unauthorized',
  403: 'Forbidden',
  405: 'Method Not Allowed',
  407: 'Proxy Authentication Required',
  410: 'Gone',
  422: 'Session Interval Too Small',
  481: 'Call/Transaction Does Not Exist',
  486: 'Busy Here',
  487: 'Request Terminated',
  488: 'Not Acceptable Here',
  500: 'Server Internal Error',
  503: 'Service Unavailable',
};

export type SipStatus = keyof typeof reasons;

export interface SipAnswer {
  /** Marks our side of the dialog; a `To` that has its tag already keeps it. */
  tag?: string;
  headers?: Record<string, string>;
  sdp?: string;
}

export function formatResponse(
  request: SipRequest,
  status: SipStatus,
  { tag, headers = {}, sdp = '' }: SipAnswer = {},
): string {
  const to = header(request, 'to');
  return [
    `SIP/2.0 ${status} ${reasons[status]}`,
    ...(request.headers.get('via') ?? []).map((via) => `Via: ${via}`),
    `From: ${header(request, 'from')}`,
    `To: ${tag && !hasTag(to) ? `${to};tag=${tag}` : to}`,
    `Call-ID: ${header(request, 'call-id')}`,
    `CSeq: ${header(request, 'cseq')}`,
    ...Object.entries(headers).map(([name, value]) => `${name}: ${value}`),
    ...(sdp ? ['Content-Type: application/sdp'] : []),
    `Content-Length: ${Buffer.byteLength(sdp)}`,
    '',
    sdp,
  ].join('\r\n');
}

/** Ends, from our side, the call that this INVITE began. */
export function formatBye(invite: SipRequest, tag: string): string {
  const contact = header(invite, 'contact');
  return [
    `BYE ${contact.slice(contact.indexOf('<') + 1).split('>')[0]} SIP/2.0`,
    `Via: SIP/2.0/WS media.invalid;branch=z9hG4bK${tag}`,
    'Max-Forwards: 70',
    `From: ${header(invite, 'to')};tag=${tag}`,
    `To: ${header(invite, 'from')}`,
    `Call-ID: ${header(invite, 'call-id')}`,
    'CSeq: 1 BYE',
    'Content-Length: 0',
    '',
    '',
  ].join('\r\n');
}
