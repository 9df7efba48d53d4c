import { expect, test } from 'vitest';

import { addressToLoad, sharedFileAddress } from './sharedAddress.ts';

const server = 'https://help.example';

test.each([
  [`${server}/api/snapshots/c/a.jpg`, `${server}/api/snapshots/c/a.jpg?service_token=secret`],
  ['https://other.example/a.jpg', 'https://other.example/a.jpg'],
  [`${server}.evil.example/a.jpg`, `${server}.evil.example/a.jpg`],
  [`${server}@evil.example/a.jpg`, `${server}@evil.example/a.jpg`],
  [`${server}:8443/a.jpg`, `${server}:8443/a.jpg`],
  ['javascript:alert(1)', undefined],
  ['/api/users/me', undefined],
  [undefined, undefined],
])('%s is loaded as %s', (address, loaded) => {
  expect(addressToLoad(address, server, 'secret')).toBe(loaded);
});

test.each([{ _id: 'f' }, { _id: 'other', url: `${server}/api/files/get/f` }])(
  '%j is shared under its call',
  (file) => {
    expect(sharedFileAddress(server, 'c', file)).toBe(`${server}/api/files/sharedFileInCall/c/f`);
  },
);
