// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import type { UserRecord } from '../../protocol/user.ts';
import { testShell } from '../testing.tsx';
import { continueAs } from './continueAs.ts';

const lea: UserRecord = { _id: 'lea', name: 'Lea', email: 'lea@example.com', role: 'expert' };
const erik: UserRecord = { _id: 'erik', name: 'Erik', email: 'erik@example.com', role: 'expert' };

it.each([
  ["a stranger's link is asked about", undefined, false, 'no', ['asked'], ''],
  ['who agrees is signed in', undefined, false, 'yes', ['asked'], 'offered'],
  ['who stays keeps their sign-in', erik, false, 'no', ['asked'], 'own'],
  ['who is replaced is signed out first', erik, false, 'yes', ['asked', 'own'], 'offered'],
  ['a sign-on that began here asks nothing', erik, true, 'no', ['own'], 'offered'],
  ['nobody is replaced by themselves', lea, false, 'no', [], 'own'],
])('%s', async (_, user, isAwaited, answer, happened, kept) => {
  const seen: unknown[] = [];
  const { shell, requests } = await testShell({
    user,
    answers: {
      'GET /api/users/me': lea,
      'GET /auth/local/checkLogin': { token: 'offered' },
      'POST /auth/local/logout': () => void seen.push(requests.at(-1)?.token),
    },
  });
  const { dialogs, keptWork, storage } = shell;
  storage.data.token = user ? 'own' : '';
  storage.data.previouslyUsedServiceIds = ['123456789'];
  if (user) keptWork.keep('course', { title: 'Pumps' });
  vi.spyOn(dialogs, 'show').mockImplementation(async () => {
    seen.push('asked');
    if (answer === 'no') throw new Error('Declined');
  });

  await continueAs(shell, 'offered', isAwaited);
  expect([seen, storage.data.token]).toEqual([happened, kept]);
  const isReplaced = happened.includes('own');
  expect(storage.data.previouslyUsedServiceIds).toHaveLength(isReplaced ? 0 : 1);
  shell.auth.setCurrentUser(user ?? {});
  expect(await keptWork.isEmpty()).toBe(isReplaced || !user);
});
