// @vitest-environment happy-dom
import { cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, describe, expect, it } from 'vitest';

import { fakeFrame } from './fakeFrame.tsx';
import { Shell } from './Shell.tsx';

afterEach(cleanup);

const legal = ['LEGAL_NOTICE', 'PRIVACY_POLICY'];
const bars = () =>
  ['shell-toolbar', 'shell-bottom-navigation'].filter((id) => document.getElementById(id) !== null);
const names = () =>
  screen.queryAllByRole('button').map((button) => button.getAttribute('aria-label') ?? button.textContent);

describe('the bars', () => {
  it('go only for the page that shows, and are back on the next one', async () => {
    const { show, tell, goTo } = fakeFrame({ page: 'INSTRUCTIONS' });
    show(<Shell>page</Shell>);
    const ask = (feature: string, enabled: boolean) =>
      tell('react:feature:set-fullscreen', { feature, enabled });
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

  it('lead nowhere from a dead end but to what the law asks for', () => {
    const { show, router } = fakeFrame({ page: 'UPDATE_REQUIRED', features: [...legal, 'LOGIN'] });
    show(<Shell>page</Shell>);
    expect(names()).toEqual(['Remote: feature.title.dashboard', ...legal]);
    fireEvent.click(screen.getByRole('button', { name: /^Remote/ }));
    expect(router.go).not.toHaveBeenCalled();
  });
});

describe('on glasses', () => {
  const glasses = { platform: { vuzix: true }, features: ['LANGUAGE_SELECTION', 'CONTACTS'] };

  it('a dialog of the top bar takes the place of the page until it ends', () => {
    const { show, tell, opened } = fakeFrame(glasses);
    show(<Shell>page</Shell>);
    fireEvent.click(screen.getByRole('button', { name: 'LANGUAGE_SELECTION' }));
    expect(opened).toHaveBeenCalledWith('LANGUAGE_SELECTION', undefined, true);
    expect(document.body.textContent).toBe('');
    tell('LANGUAGE_SELECTION:DIALOG:REJECT');
    expect(screen.getByText('page')).toBeTruthy();
  });

  it('what opens as a page, or not at all, leaves the page in place', () => {
    const { show, opened } = fakeFrame(glasses, { dialogs: { isOpen: () => false } });
    show(<Shell>page</Shell>);
    opened.mockReturnValueOnce(false);
    fireEvent.click(screen.getByRole('button', { name: 'LANGUAGE_SELECTION' }));
    fireEvent.click(screen.getByRole('button', { name: 'CONTACTS' }));
    expect(screen.getByText('page')).toBeTruthy();
  });
});

it('keeps everything under an open panel out of reach', () => {
  const { show, panels } = fakeFrame();
  show(<Shell>page</Shell>);
  fireEvent.click(screen.getByRole('button', { name: 'views.shell.label.menu' }));
  expect(document.querySelector('.shell')?.hasAttribute('inert')).toBe(true);
  const panel = screen.getByRole('dialog');
  expect(document.activeElement).toBe(panel);
  fireEvent.keyDown(panel, { key: 'Escape' });
  expect(panels.open.get()).toBeNull();
  expect(document.querySelector('.shell')?.hasAttribute('inert')).toBe(false);
});
