import type { HookComponent, HookParameter, HookRecord } from '../../../src/protocol/webhooks.ts';
import {
  buildHookBody,
  buildHookHeader,
  buildHookPath,
  resolveValue,
} from '../../../src/shared/rules/webhookRequest.ts';
import type { EventData } from './components.ts';

/** The previews show an example; here the true value stands in its place. */
function fill(entry: HookParameter, data: EventData): HookParameter {
  const { isDynamic, source, key, value } = entry;
  const fields = Object.hasOwn(data, source) ? data[source]! : {};
  const found = Object.hasOwn(fields, key) ? fields[key]! : '';
  return {
    ...entry,
    // A header may be named by its key alone.
    headerKey: entry.headerKey || key,
    value: '',
    example: isDynamic ? resolveValue({ key, value, example: found }) : value,
  };
}

/** In an address, a quote or an "&" in the text would end the value, or the whole query. */
const inAddress = (text: string) => encodeURIComponent(JSON.stringify(text).slice(1, -1));

/** Headers are one line, and carry bytes. */
const inHeader = (text: string) => Buffer.from(text.replaceAll(/[\0\r\n]+/g, ' ')).toString('latin1');

/** The request that a hook sends, with what its event tells. */
export function requestOf(
  { method, url, parameters: { header, path, body } }: HookRecord,
  { hookParameter: { name } }: HookComponent,
  id: string,
  data: EventData,
) {
  const extra = { name, example: id };
  const hook = {
    method,
    url,
    parameters: {
      header: header.map((entry) => fill(entry, data)),
      path: path
        .map((entry) => fill(entry, data))
        .map((entry) => ({ ...entry, example: inAddress(entry.example) })),
      body: body.map((entry) => fill(entry, data)),
    },
  };
  const headers = buildHookHeader(hook).map(([name, value]): [string, string] => [name, inHeader(value)]);
  const isTyped = method === 'GET' || headers.some(([name]) => name.toLowerCase() === 'content-type');
  return {
    url: hook.url + buildHookPath(hook, extra),
    method,
    headers: isTyped ? headers : [['Content-Type', 'application/json'] as [string, string], ...headers],
    body: buildHookBody(hook, extra),
  };
}
