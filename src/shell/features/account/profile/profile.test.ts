// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { testShell } from '../../../testing.tsx';
import { findLanguages } from '../language/languages.ts';
import { checkProfile, judgeFailure } from './profileRules.ts';
import { saveProfile } from './saveProfile.ts';

const ada = { name: 'Ada', language: 'en' };

it.each([
  ['a good one', 'Abcdef1!', 'Abcdef1!', []],
  ['one that differs from its repetition', 'Abcdef1!', 'Abcdef1?', ['repeatedPassword']],
  ['7 characters', 'Abcde1!', 'Abcde1!', ['newPassword', 'repeatedPassword']],
  ['no special character', 'Abcdefg1', 'Abcdefg1', ['newPassword', 'repeatedPassword']],
  ['no upper-case letter', 'abcdef1!', 'abcdef1!', ['newPassword', 'repeatedPassword']],
  ['a full stop in front', '.Abcdef1!', '.Abcdef1!', ['newPassword', 'repeatedPassword']],
  ['two lines', 'Abcd\nef1!', 'Abcd\nef1!', ['newPassword', 'repeatedPassword']],
])('judges a new password: %s', (_, password, repeated, faults) => {
  expect(Object.keys(checkProfile({ ...ada, password: { old: 'x', new: password, repeated } }))).toEqual(
    faults,
  );
});

it('wants a name that can be read', () => {
  expect(checkProfile({ ...ada, name: ' \t' })).toEqual({ name: 'views.profile.error.nameCannotBeEmpty' });
});

const unspecified = 'views.profile.error.unspecified';
it.each([
  [new RequestError(403, {}), { form: 'views.profile.error.authenticationFailed' }],
  [new RequestError(500, { errors: [{ message: 'NAMEREQUIRED' }] }), { form: unspecified, status: 500 }],
  [new RequestError(422, {}), { form: unspecified, status: 422 }],
  [new RequestError(422, { errors: [{ message: 'NEW' }] }), { form: unspecified, status: 422 }],
  [
    new RequestError(422, { errors: [{ message: 'NAMEREQUIRED' }, { message: 'EMAILINUSE' }] }),
    {
      name: 'views.profile.error.nameCannotBeEmpty',
      email: 'views.profile.error.emailAlreadyInUse',
    },
  ],
  [new RequestError(0), { form: 'general.label.systemNotReachable' }],
])('tells why the server did not save it (%o)', async (error, faults) => {
  expect(judgeFailure(error)).toEqual(faults);
});

async function setUp(isAgreed = true) {
  const { shell, requests } = await testShell({ user: { _id: '7', name: 'A', role: 'expert' } });
  const send = vi.spyOn(shell.rcMessenger, 'send');
  const logout = vi.spyOn(shell.auth, 'logout');
  const ask = vi
    .spyOn(shell.dialogs, 'show')
    .mockImplementation(() => (isAgreed ? Promise.resolve() : Promise.reject('no')));
  return { shell, requests, send, logout, ask };
}

it('saves a new name without a question, and everybody reads it', async () => {
  const { shell, requests, send, ask } = await setUp();
  expect(await saveProfile(shell, ada)).toBe('saved');
  const record = { _id: '7', ...ada };
  expect(requests.map(({ call, body }) => [call, body])).toEqual([['PUT /api/users/me', record]]);
  expect(send).toHaveBeenCalledExactlyOnceWith('communication:updateuser', { user: record });
  expect(shell.auth.getCurrentUser()).toEqual({ ...record, role: 'expert' });
  expect(ask).not.toHaveBeenCalled();
});

it('a new password signs out, and is told to nobody but the server', async () => {
  const draft = { ...ada, password: { old: 'Former1!', new: 'Abcdef1!', repeated: 'Abcdef1!' } };
  const refused = await setUp(false);
  expect(await saveProfile(refused.shell, draft)).toBe('unchanged');
  expect(refused.requests).toEqual([]);

  const { shell, requests, send, logout } = await setUp();
  expect(await saveProfile(shell, draft)).toBe('signed out');
  expect(requests[0]?.body).toMatchObject({ oldPassword: 'Former1!', newPassword: 'Abcdef1!' });
  expect(JSON.stringify(send.mock.calls)).not.toMatch(/Former1!|Abcdef1!/);
  expect(logout).toHaveBeenCalledOnce();
});

it.each([
  ['en', ['English', 'Slovenski', 'Tiếng Việt']],
  ['DE', ['Deutsch']],
  ['nothing', []],
])('"%s" finds %j', (text, names) => {
  expect(findLanguages(text).map(({ name }) => name)).toEqual(names);
});
