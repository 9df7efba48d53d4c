import { expect, it } from 'vitest';

import { readLaunchLink } from './launchLink.ts';

const call = '0b8f4a52-6d1e-4c3b-9a7f-2e5d8c1b4a60';

it.each([
  [
    'noxa://provide-service/123456789/1234567',
    'PROVIDE_SERVICE',
    { serviceId: '123456789', password: '12345' },
  ],
  ['noxa:////provide-service/1/2', 'PROVIDE_SERVICE', { serviceId: '1', password: '2' }],
  ['noxa://provide-service/123456789', undefined, undefined],
  [`noxa://join/${call}`, 'JOIN', { joinID: call, joinPerIntent: true }],
  ['noxa://join/nothing', 'JOIN', {}],
  [`https://x.example/join/${call}/me`, 'SCHEDULING_JOIN', { joinID: `${call}/me`, joinPerIntent: true }],
  [
    `https://x.example/join/${call}/me).%20`,
    'SCHEDULING_JOIN',
    { joinID: `${call}/me`, joinPerIntent: true },
  ],
  [`https://x.example/join/${call}/me”。`, 'SCHEDULING_JOIN', { joinID: `${call}/me`, joinPerIntent: true }],
  [`https://x.example/join/${call}/me؟`, 'SCHEDULING_JOIN', { joinID: `${call}/me`, joinPerIntent: true }],
  ['noxa://get-service.', 'GET_SERVICE', {}],
  ['https://x.example/join/1/2/3', undefined, undefined],
  ['https://x.example/reset/a%20b', 'RESET_PASSWORD', { token: 'a b' }],
  ['https://x.example/reset', undefined, undefined],
  ['noxa://chat', 'CHAT', {}],
  ['https://x.example/', undefined, undefined],
  ['https://x.example/constructor', undefined, undefined],
])('%s', (link, state, params) => {
  const target = readLaunchLink(link, 'noxa');
  expect([target?.state, target?.params]).toEqual([state, params]);
});

it('takes notes from another system along, parsed where they are JSON', () => {
  const read = (refdata: string) =>
    readLaunchLink(`noxa://provide-service?a=1&refdata=${encodeURIComponent(refdata)}`, 'noxa');
  expect(read('{"title":"Pump"}')).toEqual({
    state: 'PROVIDE_SERVICE',
    params: { refdata: { title: 'Pump' }, searchParams: { a: '1', refdata: { title: 'Pump' } } },
    refdata: '{"title":"Pump"}',
  });
  expect(read("{'title'}")?.params).toEqual({
    searchParams: { a: '1', refdata: encodeURIComponent("{'title'}") },
  });
});

it.each([
  'mailto:somebody@x.example',
  'no address',
  `https://x.example/join/${call}%2F..%2F..`,
  `https://x.example/join/${call}/...........`,
])('"%s" names no page', (link) => {
  expect(() => readLaunchLink(link, 'noxa')).toThrow();
});
