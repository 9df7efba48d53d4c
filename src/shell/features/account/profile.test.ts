import { expect, it, vi } from 'vitest';

import { HttpError } from '../../core/server/http.ts';
import type { Shell } from '../../core/shell.ts';
import { findLanguages } from './languages.ts';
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
  [new HttpError(403, {}), { form: 'views.profile.error.authenticationFailed' }],
  [new HttpError(500, { errors: [{ message: 'NAMEREQUIRED' }] }), { form: unspecified, status: 500 }],
  [new HttpError(422, {}), { form: unspecified, status: 422 }],
  [new HttpError(422, { errors: [{ message: 'NEW' }] }), { form: unspecified, status: 422 }],
  [
    new HttpError(422, { errors: [{ message: 'NAMEREQUIRED' }, { message: 'EMAILINUSE' }] }),
    {
      name: 'views.profile.error.nameCannotBeEmpty',
      email: 'views.profile.error.emailAlreadyInUse',
    },
  ],
  [new HttpError(0, undefined), { form: 'general.label.systemNotReachable' }],
])('tells why the server did not save it (%o)', (error, faults) => {
  expect(judgeFailure(error)).toEqual(faults);
});

function setUp(isAgreed = true) {
  const request = vi.fn<(key: string, options: { body: object }) => Promise<object>>(async () => ({}));
  const send = vi.fn<(event: string, content: unknown) => void>();
  const logout = vi.fn<() => Promise<void>>(async () => {});
  const ask = vi.fn<() => Promise<void>>(() => (isAgreed ? Promise.resolve() : Promise.reject('no')));
  const held = { user: { _id: '7', name: 'A', role: 'expert' } };
  const shell = {
    app: { setLanguage() {} },
    auth: {
      getCurrentUser: () => held.user,
      setCurrentUser: (user: typeof held.user) => Object.assign(held, { user }),
      logout,
    },
    dialogs: { show: ask },
    http: { call: request },
    rcMessenger: { send },
    router: { go() {} },
    texts: { t: (key: string) => key },
    toast: { show() {} },
  } as unknown as Shell;
  return { shell, request, send, logout, ask, held };
}

it('saves a new name without a question, and everybody reads it', async () => {
  const { shell, request, send, ask, held } = setUp();
  expect(await saveProfile(shell, ada)).toBe('saved');
  const record = { _id: '7', ...ada };
  expect(request).toHaveBeenCalledExactlyOnceWith('PUT /api/users/me', { body: record });
  expect(send).toHaveBeenCalledExactlyOnceWith('communication:updateuser', { user: record });
  expect(held.user).toEqual({ ...record, role: 'expert' });
  expect(ask).not.toHaveBeenCalled();
});

it('a new password signs out, and is told to nobody but the server', async () => {
  const draft = { ...ada, password: { old: 'old', new: 'Abcdef1!', repeated: 'Abcdef1!' } };
  const refused = setUp(false);
  expect(await saveProfile(refused.shell, draft)).toBe('unchanged');
  expect(refused.request).not.toHaveBeenCalled();

  const { shell, request, send, logout } = setUp();
  expect(await saveProfile(shell, draft)).toBe('signed out');
  expect(request.mock.calls[0]![1].body).toMatchObject({ oldPassword: 'old', newPassword: 'Abcdef1!' });
  expect(JSON.stringify(send.mock.calls)).not.toMatch(/old|Abcdef1!/);
  expect(logout).toHaveBeenCalledOnce();
});

it.each([
  ['en', ['English', 'Slovenski']],
  ['DE', ['Deutsch']],
  ['nothing', []],
])('"%s" finds %j', (text, names) => {
  expect(findLanguages(text).map(({ name }) => name)).toEqual(names);
});
