import type { Shell } from './shell.ts';

/** Never runs: the type check fails as soon as the compiler lets one of these mistakes pass. */
export async function mistakes({ app, broadcasts, http, rcMessenger, socket }: Shell) {
  // @ts-expect-error: a misspelt event
  socket.on('callControl:callJoind', () => {});
  // @ts-expect-error: a missing field
  socket.emit('callControl:joinCall', { id: '1', callID: '2', role: 'sender' });
  // @ts-expect-error: a missing payload
  socket.emit('callControl:joinCall');
  // @ts-expect-error: a field that doesn't come
  socket.on('callControl:callJoined', ({ callId }) => callId);
  // @ts-expect-error: the wrong way over the bridge
  rcMessenger.send('redirect-to-login', {});
  // @ts-expect-error: a misspelt broadcast
  broadcasts.send('CONTACTS:DIALOG:SUCESS');
  // @ts-expect-error: a misspelt app event
  app.onEvent('registered', () => {});

  // @ts-expect-error: a missing parameter
  await http.call('GET /api/announcements/:id');
  // @ts-expect-error: a missing query
  await http.call('GET /api/connection', {});
  // @ts-expect-error: a body where none belongs
  await http.call('GET /api/users/me', { body: {} });
  // @ts-expect-error: a wrong answer
  const count: number = await http.call('GET /api/users/me/contacts/metadata');
  return count;
}
