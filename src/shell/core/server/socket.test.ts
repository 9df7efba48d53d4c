import { expect, test } from 'vitest';

import { settle } from '../fakes.ts';
import { createSocket } from './socket.ts';

test('every message carries the sign-in of its moment, and none is lost before the library is there', async () => {
  const sent: unknown[] = [];
  const client = { emit: (event: string, payload: unknown) => sent.push([event, payload]) };
  const data = { credentials: { hostname: 'https://help.example' }, token: 'mine', serviceToken: 'ours' };
  const storage = { data, socket: { transports: ['websocket'] } };
  const socket = createSocket({ storage: storage as any }, async () => client as any);

  const record = { callID: '1', token: 'old' };
  socket.emit('callControl:callInformation', record);
  await settle();
  data.token = '';
  socket.emit('>SPU', 5);
  socket.emit('>SPE');
  expect(sent).toEqual([
    ['callControl:callInformation', { callID: '1', token: 'mine', serviceToken: 'ours' }],
    ['>SPU', { data: 5, token: '', serviceToken: 'ours' }],
    ['>SPE', { token: '', serviceToken: 'ours' }],
  ]);
  expect(record.token).toBe('old');
});
