// @vitest-environment happy-dom
import { expect, test } from 'vitest';

import { testShell } from '../../testing.tsx';
import { lateAnswer } from '../fakes.ts';

const Question = () => null;

test('of what somebody has begun nothing is sent, said or asked once they are signed out', async () => {
  const { answer, arrive } = lateAnswer();
  const { shell, receive, requests, said } = await testShell({
    user: { role: 'expert' },
    answers: { 'GET /api/helpsystem': () => answer },
  });
  const { http, toast, dialogs } = shell.ofSignIn();
  // The second request waits for the first, whose answer is held back until `arrive`. So the
  // deletion would go out only after the sign-out.
  const work = (async () => {
    await http.call('GET /api/helpsystem');
    await http.call('DELETE /api/files/:id', { id: 'pump' });
  })();
  const asked = dialogs.show(Question, {});
  receive('connection:logout', {});
  shell.auth.setCurrentUser({ role: 'technician' });
  // Forgets the first request, which was rightly sent, so that the lists below hold only what
  // comes after the sign-out.
  requests.length = 0;
  said.mockClear();
  arrive({});

  await expect(work).rejects.toMatchObject({ status: 401 });
  await expect(asked).rejects.toBeUndefined();
  await expect(dialogs.show(Question, {})).rejects.toMatchObject({ status: 401 });
  toast.show({ text: 'pump.png was uploaded.' });
  expect([requests, said.mock.calls, shell.dialogs.isOpen()]).toEqual([[], [], false]);

  // Asking `ofSignIn` again gives a shell with a fresh signal; the one taken before stays ended
  // for good.
  await shell.ofSignIn().http.call('GET /api/helpsystem');
  expect(requests).toHaveLength(1);
});
