import { isStep, withoutSentenceEnd } from '../../../shared/patterns/pathPattern.ts';
import { PASSWORD_LENGTH } from '../../../shared/rules/serviceNumber.ts';

/** What a link brought along that opened the client. */
export interface LaunchParams {
  serviceId?: string | null;
  password?: string | null;
  /** A call, or a call and an invitation, joined by "/". */
  joinID?: string | null;
  joinPerIntent?: true;
  /** The token of a password reset. */
  token?: string;
  /** What another system tells about the call. */
  refdata?: unknown;
  searchParams?: Record<string, unknown> | null;
}

interface Link {
  /** The first part: what the link is about. */
  key: string;
  segments: string[];
  search: string;
}

interface LaunchTarget {
  state: string;
  params: LaunchParams;
  /** Notes from another system for the call, as they came; in `params` when they are JSON. */
  refdata: string;
}

type Rule = (link: Link) => { state: string; params?: LaunchParams } | null;

const UUID = /[\da-f]{8}-[\da-f]{4}-[1-5][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}/i;

/** Where the links lead that open the client. Null, as every other key, is the start page. */
const rules = new Map<string, Rule>([
  ['get-service', () => ({ state: 'GET_SERVICE' })],
  [
    'provide-service',
    ({ segments, search }) => {
      const [serviceId, password = ''] = segments;
      if (segments.length !== 2) return search ? { state: 'PROVIDE_SERVICE' } : null;
      return {
        state: 'PROVIDE_SERVICE',
        params: { serviceId, password: password.slice(0, PASSWORD_LENGTH) },
      };
    },
  ],
  [
    'reset',
    ({ segments: [token, ...more] }) =>
      token === undefined || more.length ? null : { state: 'RESET_PASSWORD', params: { token } },
  ],
  [
    'join',
    ({ segments }) => {
      const joinID = segments.join('/');
      if (segments.length === 2) return { state: 'SCHEDULING_JOIN', params: { joinID, joinPerIntent: true } };
      if (segments.length !== 1) return null;
      return { state: 'JOIN', params: UUID.test(joinID) ? { joinID, joinPerIntent: true } : {} };
    },
  ],
  ['login', () => ({ state: 'login' })],
  ['chat', () => ({ state: 'CHAT' })],
  ['admin', () => ({ state: 'ADMIN' })],
  ['contacts', () => ({ state: 'contacts' })],
]);

function partsOf(link: string, scheme: string): Link {
  const { protocol, host, pathname, search } = new URL(link);
  const isOwn = protocol === `${scheme}:`;
  if (!isOwn && !pathname.startsWith('/')) throw new Error(`"${protocol}" names no page.`);
  // Some hosts read everything behind the scheme as the path.
  const path = isOwn ? (host + pathname).replace(/^\/+/, '') : pathname.slice(1);
  const [key = '', ...segments] = withoutSentenceEnd(path).split('/').map(decodeURIComponent);
  if (segments.some(isStep)) throw new Error('The link leads out of its page.');
  return { key, segments, search };
}

function readQuery(search: string): Pick<LaunchParams, 'refdata' | 'searchParams'> {
  const pairs = search.slice(1).split('&');
  const searchParams: Record<string, unknown> = Object.fromEntries(pairs.map((pair) => pair.split('=')));
  if (!searchParams.refdata) return { searchParams };
  try {
    const refdata: unknown = JSON.parse(decodeURIComponent(String(searchParams.refdata)));
    return { refdata, searchParams: { ...searchParams, refdata } };
  } catch {
    return { searchParams };
  }
}

/** Throws when the text is no address or names no page. */
export function readLaunchLink(text: string, scheme: string): LaunchTarget | null {
  const link = partsOf(text, scheme);
  const target = rules.get(link.key)?.(link);
  if (!target) return null;
  const query = link.search ? readQuery(link.search) : {};
  const refdata = new URLSearchParams(link.search).get('refdata') ?? '';
  return { state: target.state, params: { ...target.params, ...query }, refdata };
}
