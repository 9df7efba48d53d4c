// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { testShell } from '../testing.tsx';
import frame from './plugin.ts';
import { Shell } from './Shell.tsx';

afterEach(cleanup);

const bars = () =>
  ['shell-toolbar', 'shell-bottom-navigation'].filter((id) => document.getElementById(id) !== null);
const names = () =>
  screen.queryAllByRole('button').map((button) => button.getAttribute('aria-label') ?? button.textContent);

describe('the bars', () => {
  it('go only for the page that shows, and are back on the next one', async () => {
    const { shell, show, goTo } = await testShell({
      page: 'INSTRUCTIONS',
      features: ['INSTRUCTIONS'],
      user: { role: 'expert' },
    });
    show(<Shell>page</Shell>);
    const ask = (feature: string, enabled: boolean) =>
      act(() => shell.broadcasts.send('react:feature:set-fullscreen', { feature, enabled }));
    ask('TRAINING', true);
    expect(bars()).toHaveLength(2);
    ask('INSTRUCTIONS', true);
    ask('INSTRUCTIONS', true);
    expect(bars()).toHaveLength(0);
    ask('INSTRUCTIONS', false);
    expect(bars()).toHaveLength(2);
    ask('INSTRUCTIONS', true);
    await goTo('DASHBOARD');
    await goTo('INSTRUCTIONS');
    expect(bars()).toHaveLength(2);
  });

  it('lead nowhere from a dead end but to help and to what the law asks for', async () => {
    const { shell, show } = await testShell({
      plugins: [frame],
      page: 'UPDATE_REQUIRED',
      features: ['LOGIN'],
    });
    const go = vi.spyOn(shell.router, 'go');
    show(<Shell>page</Shell>);
    expect(names()).toEqual([
      `${shell.storage.app.name}: feature.title.dashboard`,
      'views.cookie.button.more',
      'views.cookie.button.accept',
      'general.button.close',
      'feature.title.information_center',
      'feature.title.legal',
      'feature.title.privacy',
      'feature.title.cookie',
    ]);
    fireEvent.click(screen.getByRole('button', { name: /dashboard$/ }));
    expect(go).not.toHaveBeenCalled();
  });
});

describe('on glasses', () => {
  const glasses = { platform: { vuzix: true }, features: ['LANGUAGE_SELECTION'] };

  it('a dialog of the top bar takes the place of the page until it ends', async () => {
    const { shell, show, opened } = await testShell(glasses);
    show(<Shell>page</Shell>);
    fireEvent.click(await screen.findByRole('button', { name: 'feature.title.language_selection' }));
    expect(opened).toHaveBeenCalledWith('LANGUAGE_SELECTION', undefined, true);
    expect(document.body.textContent).toBe('');
    await act(async () => shell.dialogs.cancelAll());
    expect(screen.getByText('page')).toBeTruthy();
  });

  it('what opens as a page, or not at all, leaves the page in place', async () => {
    const { show, opened } = await testShell(glasses);
    show(<Shell>page</Shell>);
    opened.mockReturnValueOnce(false).mockReturnValueOnce(true);
    fireEvent.click(await screen.findByRole('button', { name: 'feature.title.language_selection' }));
    fireEvent.click(screen.getByRole('button', { name: 'feature.title.language_selection' }));
    expect(screen.getByText('page')).toBeTruthy();
  });
});

it("carries the classes that an installation's own style sheet may use", async () => {
  const { shell, show, goTo } = await testShell({
    plugins: [frame],
    page: 'UPDATE_REQUIRED',
    features: ['NOTIFICATION_CENTER'],
    user: { role: 'expert' },
  });
  show(<Shell>page</Shell>);
  const has = (selector: string) => document.querySelector(selector) !== null;
  expect([has('.shell.is-web'), has('.bottom-info-bar.is-visible')]).toEqual([true, true]);
  await goTo('DASHBOARD');
  const unread = () => act(() => shell.broadcasts.send('notification:status', { read: false }));
  unread();
  expect(has('.has-unread-notifications')).toBe(true);
  act(() => shell.broadcasts.send('notification:status', { read: true }));
  shell.sound.mute();
  unread();
  expect([has('.has-unread'), has('.has-unread-notifications')]).toEqual([true, false]);
});

it('keeps everything under an open panel out of reach', async () => {
  const { shell, show } = await testShell();
  show(<Shell>page</Shell>);
  fireEvent.click(screen.getByRole('button', { name: 'views.shell.label.menu' }));
  expect(document.querySelector('.shell')?.hasAttribute('inert')).toBe(true);
  const panel = screen.getByRole('dialog');
  expect(document.activeElement).toBe(panel);
  fireEvent.keyDown(panel, { key: 'Escape' });
  expect(shell.panels.open.get()).toBeNull();
  expect(document.querySelector('.shell')?.hasAttribute('inert')).toBe(false);
});
