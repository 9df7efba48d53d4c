// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { state } from '../../shared/state.ts';
import { HttpError } from '../core/services.ts';
import type { Shell } from '../core/services.ts';
import { ShellContext } from '../core/useShell.ts';
import Login from './Login.tsx';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const texts: Record<string, string> = {
  'views.login.error.accountBlockedTexts': 'minute,minutes,second,seconds',
};

function setUp(refusal?: unknown, role = 'expert') {
  const said = vi.fn<(toast: { text: string }) => void>();
  const went = vi.fn<(where: string) => void>();
  const login = vi.fn<() => Promise<void>>(() => (refusal ? Promise.reject(refusal) : Promise.resolve()));
  const shell = {
    app: { setLanguage() {}, onEvent() {}, removeEvent() {} },
    auth: { login, isLoggedIn: () => true, getRole: () => role, getCurrentUser: () => ({}) },
    feature: { previous: () => went('previous') },
    platform: {},
    router: { go: went },
    storage: { data: { theme: 'light' }, states: {} },
    texts: {
      language: state('en'),
      t: (key: string, values?: { time: string }) => values?.time ?? texts[key] ?? key,
    },
    toast: { show: said, hide() {} },
  } as unknown as Shell;
  render(
    <ShellContext value={shell}>
      <Login />
    </ShellContext>,
  );
  const field = (name: string) => document.querySelector<HTMLInputElement>(`[name=${name}]`)!;
  const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });
  const signIn = async (email = 'ada@example.com') => {
    type('email', email);
    type('password', 'secret');
    await act(async () => fireEvent.submit(field('email')));
  };
  const button = () => screen.getByRole<HTMLButtonElement>('button', { name: 'views.login.button.login' });
  return { said, went, login, field, type, signIn, button };
}

describe('signing in', () => {
  it.each([
    ['expert', 'previous'],
    ['admin', 'ADMIN'],
  ])('leads the %s on', async (role, where) => {
    const { signIn, went } = setUp(undefined, role);
    await signIn();
    expect(went.mock.calls).toEqual([[where]]);
  });

  it.each([
    [new HttpError(403, {}), 'views.login.error.credentialsNotFound'],
    [new HttpError(403, 'AccountInactive'), 'views.login.error.accountInactive'],
    [new HttpError(0, null), 'general.label.systemNotReachable'],
    [new HttpError(502, '<html>'), 'general.label.systemNotReachable'],
  ])('says why it was refused, and keeps what was typed (%o)', async (refusal, text) => {
    const { signIn, said, went, field } = setUp(refusal);
    await signIn();
    expect(said.mock.calls.map(([toast]) => toast.text)).toEqual([text]);
    expect(field('email').value).toBe('ada@example.com');
    expect(document.activeElement).toBe(field('password'));
    expect(went).not.toHaveBeenCalled();
  });

  it('asks for what is missing before it asks the server', async () => {
    const { signIn, said, login } = setUp();
    await signIn('ada');
    expect(said.mock.calls.map(([toast]) => toast.text)).toEqual(['views.login.error.requiredFields']);
    expect(login).not.toHaveBeenCalled();
  });

  it('is blocked until the countdown ends, by Enter too, and free for another e-mail', async () => {
    const { signIn, type, login, button } = setUp(
      new HttpError(403, { message: 'AccountBlocked', blockTime: 59 }),
    );
    await signIn();
    const hint = () => document.querySelector('.login-hint')?.textContent;
    expect(hint()).toBe('2 minutes');
    await signIn();
    expect(login).toHaveBeenCalledOnce();

    act(() => void vi.advanceTimersByTime(2000));
    expect(hint()).toBe('59 seconds');
    type('email', 'bob@example.com');
    expect([hint(), button().disabled]).toEqual(['', false]);
    type('email', 'ada@example.com');
    expect(button().disabled).toBe(true);

    act(() => void vi.advanceTimersByTime(60_000));
    expect([hint(), button().disabled]).toEqual(['', false]);
  });
});
