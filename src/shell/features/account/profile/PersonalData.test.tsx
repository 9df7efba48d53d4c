// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';

import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../../core/fakes.ts';
import { testShell } from '../../../testing.tsx';
import { PersonalData } from './PersonalData.tsx';
import Profile from './Profile.tsx';

vi.mock('../../../../shared/pause.ts', () => ({ pause: async () => {} }));

afterEach(cleanup);

it('tells what is wrong at every change, before anything is saved', async () => {
  const { show } = await testShell({ user: { _id: 'me', name: 'Kim', role: 'expert' } });
  show(<PersonalData isEditing onEdit={() => {}} onClose={() => {}} />);
  const type = (label: RegExp, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  const faults = () =>
    screen.queryAllByText(/profile\.error/).map((one) => one.textContent.split('.').at(-1));

  type(/label\.name/, ' ');
  expect(faults()).toEqual(['nameCannotBeEmpty']);
  fireEvent.click(screen.getByText(/setNewPassword/));
  expect(faults()).toEqual(['nameCannotBeEmpty']);
  type(/label\.name/, 'Kim');
  type(/label\.oldPassword/, 'demo');
  expect(faults()).toEqual(['invalidPassword', 'passwordNotEqual']);
});

it.each([0, 504])(
  'a new password that was taken though its answer got lost (%i) is no wrong old one',
  async (lost) => {
    let password = 'Former1!';
    let changes = 0;
    const { show, shell, requests } = await testShell({
      user: { _id: 'me', name: 'Kim', role: 'expert' },
      answers: {
        'PUT /api/users/me'() {
          const { oldPassword, newPassword } = requests.at(-1)!.body as Record<string, string>;
          if (oldPassword !== password) return 403;
          password = newPassword!;
          return ++changes === 1 ? new RequestError(lost, undefined) : {};
        },
      },
    });
    vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
    const onClose = vi.fn();
    show(<PersonalData isEditing onEdit={() => {}} onClose={onClose} />);
    fireEvent.click(screen.getByText(/setNewPassword/));
    const fields = ['Former1!', 'Abcdef1!', 'Abcdef1!'];
    for (const [place, field] of document.querySelectorAll('[type="password"]').entries())
      fireEvent.change(field, { target: { value: fields[place] } });
    for (let press = 0; press < 2; press++)
      await act(async () => {
        fireEvent.submit(document.querySelector('form')!);
        await settle();
      });
    expect(onClose).toHaveBeenCalledOnce();
  },
);

it('keeps a name that an administrator has changed since the client started, and takes nothing while it is saved', async () => {
  const { answer, arrive } = lateAnswer();
  const me = { _id: 'me', name: 'Kim', role: 'expert', language: 'en' } as const;
  const { show, requests, answers } = await testShell({
    user: me,
    answers: { 'GET /api/users/me': { ...me, name: 'Kim Married' }, 'PUT /api/users/me': answer },
  });
  show(<PersonalData isEditing onEdit={() => {}} onClose={() => {}} />);
  const name = screen.getByLabelText<HTMLInputElement>(/label\.name/);
  const submit = () =>
    act(async () => {
      fireEvent.submit(document.querySelector('form')!);
      await settle();
    });
  await submit();
  fireEvent.change(name, { target: { value: 'Later' } });
  expect([name.value, requests.at(-1)?.body]).toMatchObject(['Kim Married', { name: 'Kim Married' }]);
  await act(async () => arrive(500));
  // The error goes with the next try, whose result isn't known yet.
  expect(screen.getByRole('alert').textContent).toMatch(/error/);
  const next = lateAnswer();
  answers['PUT /api/users/me'] = next.answer;
  await submit();
  expect(screen.getByRole('alert').textContent).toBe('');
  await act(async () => next.arrive(500));
  fireEvent.change(name, { target: { value: 'Later' } });
  expect(name.value).toBe('Later');
});

it('saves what is typed after the line was lost with a save, too', async () => {
  const me = { _id: 'me', name: 'Kim', role: 'expert', language: 'en' } as const;
  const { answers, requests, shell, show } = await testShell({
    user: me,
    answers: { 'GET /api/users/me': me },
  });
  answers['PUT /api/users/me'] = () => {
    shell.app.trigger('disconnect');
    return new RequestError(0);
  };
  const onEdit = vi.fn();
  show(<PersonalData isEditing onEdit={onEdit} onClose={() => {}} />);
  const type = (value: string) =>
    fireEvent.change(screen.getByLabelText(/label\.name/), { target: { value } });
  type('Kim L');
  await act(async () => {
    fireEvent.submit(document.querySelector('form')!);
    await settle();
  });
  type('Kim Lee');
  answers['PUT /api/users/me'] = () => {
    const { name } = requests.at(-1)!.body as { name: string };
    answers['GET /api/users/me'] = { ...me, name };
    return {};
  };
  await act(async () => {
    shell.app.trigger('register');
    await settle();
  });
  expect(shell.auth.getCurrentUser().name).toBe('Kim Lee');
  expect(onEdit).toHaveBeenCalledExactlyOnceWith(false);
});

it('Enter saves from a text, but not from the search for a language that finds none', async () => {
  const me = { _id: 'me', name: 'Kim', role: 'expert', language: 'en' } as const;
  const { requests, show } = await testShell({
    user: me,
    answers: { 'GET /api/users/me': me, 'PUT /api/users/me': {} },
  });
  show(<PersonalData isEditing onEdit={() => {}} onClose={() => {}} />);
  const saves = async (label: RegExp, text: string) => {
    await userEvent.type(screen.getByLabelText(label), text);
    await act(settle);
    return requests.some(({ call }) => call.startsWith('PUT'));
  };
  expect(await saves(/profile\.label\.language/, 'none{Enter}')).toBe(false);
  expect(await saves(/label\.name/, '{Enter}')).toBe(true);
});

it('a save that was cancelled on a dead line leaves the form alone that is open when it ends', async () => {
  const me = { _id: 'me', name: 'Kim', role: 'expert', language: 'en' } as const;
  const { answer, arrive } = lateAnswer();
  const { shell, show } = await testShell({
    user: me,
    answers: { 'GET /api/users/me': me, 'PUT /api/users/me': answer },
  });
  show(<Profile locals={{}} close={() => {}} cancel={() => {}} />);
  const press = (name: string) =>
    act(async () => {
      fireEvent.click(screen.getByRole('button', { name: `general.button.${name}` }));
      await settle();
    });
  await press('edit');
  await press('save');
  act(() => shell.app.trigger('disconnect'));
  await press('cancel');
  await press('edit');
  await act(async () => arrive({}));
  expect(screen.queryByRole('button', { name: 'general.button.save' })).not.toBeNull();
});
