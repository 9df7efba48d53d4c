import type { HookComponent, HookParameter, HookRecord } from '../../protocol/webhooks.ts';

type Hook = Pick<HookRecord, 'method' | 'url' | 'parameters'>;
type Extra = HookComponent['hookParameter'];

/** The type of a value that is sent as it was typed. */
const STATIC = 'static';

/** The example inside the entry's pattern; without a pattern, the example alone. */
export function resolveValue({ key, value, example }: Pick<HookParameter, 'key' | 'value' | 'example'>) {
  if (!value) return example;
  return value.replace(`$(${key})`, () => example).replace('$(key)', () => example);
}

/** The entries by source, each in the order of its first appearance; the last value of a name counts. */
function grouped(entries: HookParameter[], valueOf: (entry: HookParameter) => string) {
  const groups = new Map<string, Map<string, string>>();
  for (const entry of entries) {
    const group = groups.get(entry.source) ?? new Map<string, string>();
    groups.set(entry.source, group.set(entry.key, valueOf(entry)));
  }
  return groups;
}

function written(entries: HookParameter[]): string {
  const groups = grouped(entries, ({ dataType, example }) =>
    dataType === 'Number' ? example : `"${example}"`,
  );
  const members = (group: Map<string, string>) =>
    [...group].map(([key, value]) => `"${key}":${value}`).join(',');
  return [...groups].map(([source, group]) => `${source}={${members(group)}}`).join(',');
}

/** A link that opens the app with these values. */
export function buildIntentUrl({ parameters: { header, body } }: Hook, scheme: string): string {
  return `${scheme}://<path>?${written([...header, ...body].filter(({ source }) => source))}`;
}

/** What follows the address: nothing unless it is a GET with values for it. */
export function buildHookPath({ method, url, parameters: { path } }: Hook, extra?: Extra): string {
  if (method !== 'GET' || path.length === 0) return '';
  const groups = written(path.map((entry) => ({ ...entry, source: entry.source || STATIC })));
  // The address may have a query of its own.
  return `${url.includes('?') ? '&' : '?'}${[groups, ...(extra ? [`${extra.name}="${extra.example}"`] : [])].join(',')}`;
}

export const buildHookHeader = ({ parameters: { header } }: Hook): [name: string, value: string][] =>
  header.map((entry) => [entry.headerKey ?? '', resolveValue(entry)]);

/** JSON, indented for people; nothing for a GET. */
export function buildHookBody({ method, parameters: { body } }: Hook, extra?: Extra): string | undefined {
  if (method === 'GET') return undefined;
  const sorted = body.map((entry) => ({ ...entry, source: entry.isDynamic ? entry.source : STATIC }));
  const groups = [...grouped(sorted, resolveValue)].map(
    ([source, group]) => [source, Object.fromEntries(group)] as const,
  );
  const all = [...groups, ...(extra ? [[extra.name, extra.example] as const] : [])];
  return JSON.stringify(Object.fromEntries(all), null, 2);
}
