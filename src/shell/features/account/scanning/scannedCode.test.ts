import { expect, it } from 'vitest';

import { judgeCode } from './scannedCode.ts';

it.each([
  ['login.aB3-_=', { signIn: 'login.aB3-_=' }],
  ['head.body.sign+/.=', { signIn: 'head.body.sign+/.=' }],
  ['head.bo+dy/', { signIn: 'head.bo+dy/' }],
  ['head.+body', null],
  ['https://service.example/join/1', { link: 'https://service.example/join/1' }],
  ['noxa://join/1', { link: 'noxa://join/1' }],
  ['ftp://files.example', null],
  ['javascript:alert(1)', null],
  ['just words', null],
  ['one.two\n', null],
])('%j', (text, use) => {
  expect(judgeCode(text, 'noxa')).toEqual(use);
});
