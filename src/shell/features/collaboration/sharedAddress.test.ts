import { expect, test } from 'vitest';

import { sharedFileAddress, sourceOf } from './sharedAddress.ts';

const server = 'https://help.example';

const own = (path: string) => ({ address: `${server}/api/${path}service_token=secret` });
const elsewhere = (host: string, address = `https://${host}/a.jpg`) => ({ address, elsewhere: host });

test.each([
  [`${server}/api/snapshots/c/a.jpg`, own('snapshots/c/a.jpg?')],
  [`${server}/api/files/get/f?size=1`, own('files/get/f?size=1&')],
  // This is another name of the same server.
  ['https://10.0.0.7:8443/api/files/sharedFileInCall/c/f', own('files/sharedFileInCall/c/f?')],
  ['https://other.example/a.jpg', elsewhere('other.example')],
  [
    'https://other.example/api/snapshots/x/a.jpg',
    elsewhere('other.example', 'https://other.example/api/snapshots/x/a.jpg'),
  ],
  [`${server}.evil.example/a.jpg`, elsewhere('help.example.evil.example')],
  [`${server}:8443/a.jpg`, elsewhere('help.example:8443')],
  [`${server}/api/cadModels/convert/1`, undefined],
  [`${server}/api/snapshots/c/../../cadModels/convert/1`, undefined],
  [`${server}/api/files/..%2FcadModels%2Fconvert%2F1`, undefined],
  ['https://other.example/api/snapshots/c/..%2F..%2Fusers', undefined],
  ['javascript:alert(1)', undefined],
  ['/api/users/me', undefined],
  [undefined, undefined],
])('%s is loaded as %j', (shared, source) => {
  expect(sourceOf(shared, { server, callID: 'c', serviceToken: 'secret' })).toEqual(source);
});

test.each([{ _id: 'f' }, { _id: 'other', url: `${server}/api/files/get/f` }])(
  '%j is shared under its call',
  (file) => {
    expect(sharedFileAddress(server, 'c', file)).toBe(`${server}/api/files/sharedFileInCall/c/f`);
  },
);
