// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { testShell } from '../../testing.tsx';
import account from './plugin.ts';
import ResetPassword from './ResetPassword.tsx';

afterEach(cleanup);

it('says what the server confirmed, and takes the link of the e-mail while the page still shows', async () => {
  let confirm = () => {};
  const confirmed = () => new Promise<void>((resolve) => (confirm = resolve));
  const { goTo, requests, show } = await testShell({
    plugins: [account],
    page: 'RESET_PASSWORD',
    answers: { 'POST /auth/local/reset': confirmed, 'GET /auth/local/reset/a%2Fb': confirmed },
  });
  show(<ResetPassword />);
  const answer = () => screen.getByRole('status').textContent;

  fireEvent.change(screen.getByRole('textbox'), { target: { value: 'ada@example.com' } });
  fireEvent.submit(document.querySelector('form')!);
  expect(answer()).toBe('');
  await act(async () => confirm());
  expect(answer()).toBe('views.reset_password.label.success');

  await goTo('RESET_PASSWORD', { token: 'a/b' });
  expect(answer()).toBe('');
  await act(async () => confirm());
  expect(answer()).toBe('views.reset_password.label.success_token');
  expect(requests.map(({ call }) => call)).toEqual(['POST /auth/local/reset', 'GET /auth/local/reset/a%2Fb']);
});

it.each([
  ['does not call a link too old while the server gives no answer', {}, 'success_token'],
  [
    'takes a page for the word of the server, whose link may also lead a browser there',
    '<html>',
    'success_token',
  ],
  ['says so when the server fails at a link', new RequestError(500), 'error_token'],
])('%s', async (_, outcome, told) => {
  const confirmations = [new RequestError(0), outcome];
  const { goTo, show } = await testShell({
    plugins: [account],
    page: 'RESET_PASSWORD',
    answers: { 'GET /auth/local/reset/abc': () => confirmations.shift() },
  });
  await goTo('RESET_PASSWORD', { token: 'abc' });
  show(<ResetPassword />);
  const answer = () => screen.getByRole('status').textContent;

  await vi.waitFor(() => expect(answer()).not.toBe(''), 4000);
  expect(answer()).toBe(`views.reset_password.label.${told}`);
});
