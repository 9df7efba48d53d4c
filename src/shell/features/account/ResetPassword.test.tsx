// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { createCall, type RestRequest } from '../../../shared/rest.ts';
import { fakeFrame } from '../../frame/fakeFrame.tsx';
import ResetPassword from './ResetPassword.tsx';

afterEach(cleanup);

it('says what the server confirmed, and takes the link of the e-mail while the page still shows', async () => {
  let confirm = () => {};
  const request = vi.fn<(request: RestRequest) => Promise<void>>(
    () => new Promise((resolve) => (confirm = resolve)),
  );
  const { router, shell, show } = fakeFrame(
    { page: 'RESET_PASSWORD' },
    { http: { call: createCall(request) } },
  );
  Object.assign(shell.storage.data, { theme: 'light' });
  show(<ResetPassword />);
  const answer = () => screen.getByRole('status').textContent;

  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'ada@example.com' } });
  fireEvent.submit(document.querySelector('form')!);
  expect(answer()).toBe('');
  await act(async () => confirm());
  expect(answer()).toBe('views.reset_password.label.success');

  act(() => router.current.set({ name: 'RESET_PASSWORD', params: { token: 'a/b' } }));
  expect(answer()).toBe('');
  await act(async () => confirm());
  expect(answer()).toBe('views.reset_password.label.success_token');
  expect(request.mock.calls.map(([{ method, path }]) => `${method} ${path}`)).toEqual([
    'POST /auth/local/reset',
    'GET /auth/local/reset/a%2Fb',
  ]);
});
