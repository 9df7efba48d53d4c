import { expect, test } from 'vitest';

import type { HookParameter } from '../../protocol/webhooks.ts';
import {
  buildHookBody,
  buildHookHeader,
  buildHookPath,
  buildIntentUrl,
  resolveValue,
} from './webhookRequest.ts';

const entry = (changes: Partial<HookParameter>): HookParameter => ({
  ...{ isDynamic: true, source: 'call', key: 'id', value: '', dataType: 'String', example: '7' },
  ...changes,
});

const extra = { name: 'callID', example: 'c1' };

test.each([
  ['', "$& it's"],
  ['fixed', 'fixed'],
  ['No. $(key)', "No. $& it's"],
  ['$(id), $(key) and $(key)', "$& it's, $& it's and $(key)"],
])('the pattern "%s" reads %s', (value, text) => {
  expect(resolveValue({ key: 'id', value, example: "$& it's" })).toBe(text);
});

const hook = {
  method: 'GET' as const,
  url: 'https://example.com/',
  parameters: {
    header: [entry({ headerKey: 'X-Call', value: 'Call $(id)' })],
    path: [
      entry({}),
      entry({ source: '', key: 'size', dataType: 'Number', example: '5' }),
      entry({ key: 'title', example: 'Pump' }),
      entry({ example: '8' }),
    ],
    body: [
      entry({ key: 'owner', value: 'by $(key)' }),
      entry({ isDynamic: false, key: 'from', value: 'us' }),
      entry({ isDynamic: false, source: '', key: 'empty' }),
    ],
  },
};

test('values stand in groups by their source, and the last of a name counts', () => {
  expect(buildHookPath(hook, extra)).toBe('?call={"id":"8","title":"Pump"},static={"size":5},callID="c1"');
  expect(buildHookPath({ ...hook, url: 'https://example.com/?from=us' })).toMatch(/^&call=/);
  expect(buildIntentUrl(hook, 'app')).toBe('app://<path>?call={"id":"7","owner":"7","from":"7"}');
  expect(buildHookHeader(hook)).toEqual([['X-Call', 'Call 7']]);
  expect(buildHookBody(hook, extra)).toBeUndefined();
});

test('only a POST has a body, and no query', () => {
  const post = { ...hook, method: 'POST' as const };
  expect(buildHookPath(post, extra)).toBe('');
  expect(JSON.parse(buildHookBody(post, extra)!)).toEqual({
    call: { owner: 'by 7' },
    static: { from: 'us', empty: '7' },
    callID: 'c1',
  });
});
