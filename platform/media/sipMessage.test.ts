/*
 * Checks how SIP messages are read and answered, mostly by changing one valid INVITE with
 * `replace` and looking at what comes out.
 */
import { expect, test } from 'vitest';

import { formatResponse, header, parseRequest, userOf } from './sipMessage.ts';

/**
 * `v` and `i` stand for Via and Call-ID, and the CSeq is folded over two lines, so the parser has
 * to undo both before it finds the headers it needs.
 */
const invite = [
  'INVITE sip:5001@127.0.0.1:8080 SIP/2.0',
  'v: SIP/2.0/WS x.invalid;branch=z9hG4bK1',
  'From: <sip:ann@127.0.0.1:8080>;tag=a',
  'To: <sip:5001@127.0.0.1:8080>',
  'i: call-1',
  'CSeq: 7',
  ' INVITE',
  'Content-Type: application/sdp',
  '',
  'v=0\r\n',
].join('\r\n');

test('reads a request with short names and folded lines', () => {
  const request = parseRequest(invite)!;
  expect(request).toMatchObject({ method: 'INVITE', body: 'v=0\r\n' });
  expect(userOf(request.uri)).toBe('5001');
  expect(header(request, 'cseq')).toBe('7 INVITE');
  expect(header(request, 'via')).toContain('branch=z9hG4bK1');
});

test.each([
  ['nothing', ''],
  ['noise', '\0\u0001\r\n\r\n'],
  ['a response', invite.replace(/^.*/, 'SIP/2.0 200 OK')],
  ['an unfinished head', invite.slice(0, 120)],
  ['a missing Call-ID', invite.replace('i: call-1\r\n', '')],
  ['a line without a colon', invite.replace('i: call-1', 'i call-1')],
  ['a value that would break the answer in two', invite.replace('call-1', 'call\nX: 1')],
])('refuses %s', (_what, text) => {
  expect(parseRequest(text)).toBeNull();
});

test.each([
  ['blanks', `X:${'\t'.repeat(60_000)}\u2028x`],
  ['repeated headers', 'X:\r\n'.repeat(15_000)],
])('reads a message full of %s without a pause for everybody else', (_what, lines) => {
  // CPU time, unlike the clock, doesn't count what other processes use. It comes in microseconds,
  // so the limit is one second.
  const start = process.cpuUsage();
  // Without `trimEnd` the repeated headers would end in a blank line, which closes the head before
  // the CSeq.
  parseRequest(invite.replace('CSeq', `${lines.trimEnd()}\r\nCSeq`));
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(1000);
});

test('answers with the headers of the request and one tag of its own', () => {
  const request = parseRequest(invite)!;
  // `ü` is one character but two bytes in UTF-8, and Content-Length counts bytes.
  const response = formatResponse(request, 200, { tag: 'ours', sdp: 'ü' });
  expect(response).toMatch(/^SIP\/2\.0 200 OK\r\nVia: SIP\/2\.0\/WS/);
  expect(response).toContain('To: <sip:5001@127.0.0.1:8080>;tag=ours\r\n');
  expect(response).toMatch(/Content-Length: 2\r\n\r\nü$/);

  // Only the `To` line is followed by one that starts with `i`, so the tag lands there.
  const later = parseRequest(invite.replace('8080>\r\ni', '8080>;tag=known\r\ni'))!;
  expect(formatResponse(later, 200, { tag: 'ours' })).not.toContain('ours');
});
