// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer } from '../../core/fakes.ts';
import type { Shell } from '../../core/shell.ts';
import { testShell } from '../../testing.tsx';
import Login from './Login.tsx';
import account from './plugin.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const en = {
  'views.login.error.accountBlocked': '{{time}}',
  'views.login.error.accountBlockedTexts': 'minute,minutes,second,seconds',
};

const providers = ['One', 'Two', 'Three'].map((name) => ({ name, type: 'saml', readableName: name }));

interface Situation {
  refusal?: unknown;
  /** What the server tells about providers; an error when it doesn't answer. */
  sso?: unknown;
}

async function setUp({ refusal, sso = { ssos: [] } }: Situation = {}) {
  const { shell, answers, requests, said, show, goTo } = await testShell({
    plugins: [account],
    page: 'JOIN',
    tables: { en },
    answers: {
      'GET /api/sso/active': sso,
      'POST /auth/local': refusal ?? { token: 'sign-in' },
      'GET /api/users/me': { _id: 'ada', role: 'expert' },
    },
  });
  await goTo('login');
  const { auth, feature, storage } = shell;
  const previous = vi.spyOn(feature, 'previous');
  const login = vi.spyOn(auth, 'login');
  const ssoLogin = vi.spyOn(auth, 'ssoLogin').mockRejectedValue(refusal);
  await act(async () => show(<Login />));
  const field = (name: string) => document.querySelector<HTMLInputElement>(`[name=${name}]`)!;
  const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });
  const signIn = async (email = 'ada@example.com') => {
    type('email', email);
    type('password', 'secret');
    await act(async () => fireEvent.submit(field('email')));
  };
  const button = () => screen.getByRole<HTMLButtonElement>('button', { name: 'views.login.button.login' });
  return { shell, answers, requests, said, previous, login, ssoLogin, storage, field, type, signIn, button };
}

it.each([null, '', {}, { ssos: null, onlySSO: true }])(
  'the form stands where a server names no provider, which is an answer (%j)',
  async (sso) => {
    const { button, requests } = await setUp({ sso });
    await act(() => vi.advanceTimersByTimeAsync(5000));
    expect(button()).toBeTruthy();
    expect(requests.filter(({ call }) => call === 'GET /api/sso/active')).toHaveLength(1);
  },
);

const buttons = () => screen.getAllByRole('button').map(({ textContent }) => textContent);

describe('signing in', () => {
  it('leads back to where the person came from', async () => {
    const { signIn, previous } = await setUp();
    await signIn();
    expect(previous).toHaveBeenCalledOnce();
  });

  it.each([
    [new RequestError(403, {}), 'views.login.error.credentialsNotFound'],
    [new RequestError(403, 'AccountInactive'), 'views.login.error.accountInactive'],
    [new RequestError(0), 'general.label.systemNotReachable'],
    [new RequestError(502, '<html>'), 'general.label.systemNotReachable'],
    [new RequestError(429, {}), 'general.label.systemNotReachable'],
  ])('says once why it was refused, and keeps what was typed (%o)', async (refusal, text) => {
    const isInSight = vi.spyOn(Element.prototype, 'scrollIntoView');
    const { signIn, said, previous, field } = await setUp({ refusal });
    await signIn();
    expect([screen.getByRole('alert').textContent, said.mock.calls]).toEqual([text, []]);
    expect(isInSight.mock.contexts.at(-1)).toBe(screen.getByRole('alert'));
    expect(field('email').value).toBe('ada@example.com');
    expect(document.activeElement).toBe(field('password'));
    const isMismatch = text === 'views.login.error.credentialsNotFound';
    expect(field('password').getAttribute('aria-invalid')).toBe(String(isMismatch));
    expect(previous).not.toHaveBeenCalled();
  });

  it.each(['email', 'password'])(
    'leaves alone whoever corrects their %s when the refusal comes',
    async (name) => {
      const { answer, arrive } = lateAnswer();
      const { signIn, field } = await setUp({ refusal: answer });
      field('password').focus();
      await signIn();
      const corrected = field(name);
      corrected.focus();
      fireEvent.change(corrected, { target: { value: 'corrected' } });
      await act(async () => arrive(new RequestError(403, {})));
      expect(screen.getByRole('alert')).toBeTruthy();
      expect(document.activeElement).toBe(corrected);
      expect(corrected.selectionStart).toBe(corrected.selectionEnd);
    },
  );

  it('signs in once, however long the way in takes', async () => {
    const { signIn, answers, button, login } = await setUp();
    answers['GET /api/features/enabled/'] = new Promise(() => {});
    const before = buttons();
    await signIn();
    await signIn();
    expect([button().getAttribute('aria-busy'), login.mock.calls.length]).toEqual(['true', 1]);
    // What disappeared would move the others.
    expect(buttons()).toEqual(before);
  });

  it.each<[string, string, (shell: Shell) => unknown]>([
    ['a page that they have opened', 'JOIN', ({ router }) => router.go('JOIN')],
    ['the sign-in page after a sign-out', 'login', ({ auth }) => auth.logout({ stays: true })],
  ])('leads nobody away from %s meanwhile', async (_what, name, doMeanwhile) => {
    const { shell, signIn, previous } = await setUp();
    const { broadcasts, router } = shell;
    router.before(() => new Promise((open) => setTimeout(open, 700, true)));
    broadcasts.on('AUTH:USER_LOGGED_IN', () => void doMeanwhile(shell));
    await signIn();
    await act(() => vi.advanceTimersByTimeAsync(700));
    expect(router.current.get()?.name).toBe(name);
    expect(previous).not.toHaveBeenCalled();
  });

  it('asks for what is missing before it asks the server', async () => {
    const { signIn, said, login } = await setUp();
    await signIn('ada');
    expect(said.mock.calls.map(([toast]) => toast.text)).toEqual(['views.login.error.requiredFields']);
    expect(login).not.toHaveBeenCalled();
  });

  it('listens to Enter beside the fields, but not on a button', async () => {
    const { login, type, button } = await setUp();
    type('email', 'ada@example.com');
    type('password', 'secret');
    const press = (place: Element) => act(async () => fireEvent.keyDown(place, { key: 'Enter' }));
    await press(button());
    expect(login).not.toHaveBeenCalled();
    await press(document.body);
    expect(login).toHaveBeenCalledOnce();
  });

  it('is blocked until the countdown ends, by Enter too, and free for another e-mail', async () => {
    const { signIn, type, login, button } = await setUp({
      refusal: new RequestError(403, { message: 'AccountBlocked', blockTime: 59 }),
    });
    await signIn();
    const hint = () => document.querySelector('output')?.textContent;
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

describe('providers', () => {
  it.each([
    ['beside the password', { ssos: providers }, true, ['One', 'Two', 'Three']],
    ['in place of it', { ssos: providers, onlySSO: true }, false, ['One', 'Two', 'Three']],
    ['none, whatever the rule', { ssos: [], onlySSO: true }, true, []],
    ['unknown', new RequestError(0), true, []],
  ])('%s', async (_, sso, hasForm, names) => {
    const { field } = await setUp({ sso });
    expect(field('email') !== null).toBe(hasForm);
    expect(buttons().includes('feature.title.reset_password')).toBe(hasForm);
    expect(buttons().filter((name) => providers.some(({ readableName }) => readableName === name))).toEqual(
      names,
    );
  });

  it('keeps the way back for the next start, and is silent when the person closed the window', async () => {
    const { ssoLogin, storage, said } = await setUp({
      sso: { ssos: providers },
      refusal: new Error('Stopped'),
    });
    await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Two' })));
    expect(ssoLogin).toHaveBeenCalledWith('Two', 'saml', 'general.button.cancel');
    expect(storage.data.previousFeature).toMatchObject({ feature: 'JOIN' });
    expect(said).not.toHaveBeenCalled();
  });
});
