import type { AnswerOf, ParamsOf, Rest, RestKey } from '../../protocol/contract.ts';
import { segmentOf } from '../patterns/pathPattern.ts';

export interface RestRequest {
  method: string;
  /** The path from the server's root, filled in and with its query. */
  path: string;
  body?: unknown;
}

/** How a client reaches the server. It resolves with what the answer says, and rejects with its own errors. */
export type Transport<Options> = (request: RestRequest, options: Partial<Options>) => Promise<unknown>;

type Given<Key extends RestKey, Options> = ParamsOf<Key> & Omit<Rest[Key], 'answer'> & Partial<Options>;

/** Takes the path's parameters, `body` and `query` where the contract has them, and the client's own `Options`. */
export type Call<Options> = <Key extends RestKey>(
  key: Key,
  ...given: object extends Given<Key, Options> ? [given?: Given<Key, Options>] : [given: Given<Key, Options>]
) => Promise<AnswerOf<Key>>;

export function splitKey(key: RestKey): { method: string; path: string } {
  const [method = '', path = ''] = key.split(' ');
  return { method, path };
}

function onTheWire(value: unknown): string {
  if (value instanceof Date) return value.toISOString();
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

/**
 * The query of an address, with its "?". A list repeats its name with "[]", a set its bare name; a list inside them
 * travels as JSON.
 */
export function search(query: object): string {
  const fields = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) {
    const key = Array.isArray(value) ? `${name}[]` : name;
    for (const one of value instanceof Set ? value : [value].flat()) {
      if (one !== undefined && one !== null) fields.append(key, onTheWire(one));
    }
  }
  return String(fields) && `?${fields}`;
}

export function createCall<Options>(transport: Transport<Options>): Call<Options> {
  async function call(key: RestKey, given: Record<string, unknown> & { query?: object } = {}) {
    const { method, path } = splitKey(key);
    const filled = path.replace(/:(\w+)/g, (_, name: string) => segmentOf(given[name]));
    const request = { method, path: filled + search(given.query ?? {}), body: given.body };
    return transport(request, given as Partial<Options>);
  }
  // The one place where an answer is taken for what the contract promises.
  return call as Call<Options>;
}
