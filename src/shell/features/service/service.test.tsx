// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import { testShell } from '../../testing.tsx';
import Main, { copiedText } from './Main.tsx';
import Provide from './Provide.tsx';
import { suggestionsFor, withRecent } from './recentNumbers.ts';

vi.mock('../embedded/WidgetsPage.tsx', () => ({ WidgetsScreen: () => null }));
afterEach(cleanup);

describe('the recent numbers', () => {
  const ten = Array.from({ length: 10 }, (_, index) => `12345678${index}`);

  it('stay ten, each once, the latest first', () => {
    expect(withRecent(ten, '999')).toEqual(['999', ...ten.slice(0, 9)]);
    expect(withRecent(ten, '123456785')).toHaveLength(10);
    expect(withRecent(ten, '123456785')[0]).toBe('123456785');
  });

  it.each([
    ['', []],
    ['12345678', ten],
    ['123456784', []],
    ['9', []],
  ])('suggest for "%s" %j', (typed, suggestions) => {
    expect(suggestionsFor(ten, typed)).toEqual(suggestions);
  });
});

it('shows the number and the password as people read them', async () => {
  const { show } = await testShell();
  show(<Main />);
  const values = screen.getAllByRole<HTMLInputElement>('textbox').map(({ value }) => value);
  expect(values).toEqual(['123 456 789', '123 45']);
});

it.each([
  ['en', 'label copied'],
  ['ru', 'copied label'],
])('says in "%s" that something was copied', (language, text) => {
  const words: Record<string, string> =
    language === 'ru' ? { label: 'label' } : { label: 'label', 'views.main.toast.copied': ' copied' };
  const t = (key: string) => words[key] ?? 'copied ';
  expect(copiedText({ texts: { t, language: state(language) } }, 'label')).toBe(text);
});

it('connects with the digits alone, and remembers the number', async () => {
  const { show, shell } = await testShell({ user: { role: 'expert' } });
  const establishServiceSession = vi.spyOn(shell.callControl, 'establishServiceSession');
  shell.storage.data.previouslyUsedServiceIds = ['111222333'];
  show(<Provide />);
  const submit = () => act(async () => void fireEvent.submit(document.querySelector('form')!));
  await submit();
  expect(establishServiceSession).not.toHaveBeenCalled();

  const type = (label: RegExp, value: string) =>
    fireEvent.change(screen.getByLabelText(label), { target: { value } });
  type(/serviceNumber/, '123 4a56 789');
  expect(document.activeElement).toBe(screen.getByLabelText(/password/));
  type(/password/, '12-345');
  (document.activeElement as HTMLElement).blur();
  await act(async () => void fireEvent.keyDown(document.body, { key: 'Enter' }));
  expect(establishServiceSession).toHaveBeenCalledWith('123456789', '12345');
  expect(shell.storage.data.previouslyUsedServiceIds).toEqual(['123456789', '111222333']);
});
