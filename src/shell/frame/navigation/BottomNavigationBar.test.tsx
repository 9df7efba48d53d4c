// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { BottomNavigationBar } from './BottomNavigationBar.tsx';

const narrowTo = (width: number) => vi.stubGlobal('innerWidth', width);
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const bottom = ['DASHBOARD', 'REMOTE_SERVICE', 'CHAT', 'CONTACTS'];
const user = { role: 'expert' } as const;
const names = (selector: string) =>
  [...document.querySelectorAll(`${selector} .bottom-navigation-title`)].map(({ textContent }) =>
    textContent.replace('feature.title.', ''),
  );

it('puts what finds no room into a menu; what is not open to the person keeps its place free', async () => {
  const { shell, show, opened } = await testShell({ features: ['CONTACTS'], user });
  shell.storage.app.features.navbar.bottom = bottom;
  narrowTo(260);
  show(<BottomNavigationBar />);
  expect(names('nav > button')).toEqual(['dashboard', 'remote_service', 'general.label.more']);
  expect(names('.overflow-menu')).toEqual(['contacts']);

  narrowTo(320);
  fireEvent(window, new Event('resize'));
  expect(names('nav > button')).toEqual(['dashboard', 'remote_service', 'contacts']);
  fireEvent.click(screen.getByTitle('feature.title.remote_service'));
  expect(opened).toHaveBeenCalledWith('PROVIDE_SERVICE');
});

it('marks the entry pressed last while its page is on the way, and none once that is over', async () => {
  const { shell, show, goTo } = await testShell({ features: ['CHAT', 'CONTACTS', 'INSTRUCTIONS'], user });
  shell.storage.app.features.navbar.bottom = bottom;
  narrowTo(320);
  const arrivals: ((isOpen: boolean) => void)[] = [];
  shell.router.before(
    ({ name }) =>
      ['DASHBOARD', 'INSTRUCTIONS'].includes(name) || new Promise((arrive) => arrivals.push(arrive)),
  );
  show(<BottomNavigationBar />);
  const press = (id: string) => act(async () => screen.getByTitle(`feature.title.${id}`).click());
  const arrive = (isOpen: boolean) => act(async () => arrivals.splice(0).forEach((tell) => tell(isOpen)));

  await press('chat');
  await press('contacts');
  expect(names('[aria-busy="true"]')).toEqual(['contacts']);
  await press('dashboard');
  expect(names('[aria-busy="true"]')).toEqual([]);
  await press('contacts');
  await goTo('INSTRUCTIONS');
  expect(names('[aria-busy="true"]')).toEqual([]);

  for (const isOpen of [false, true]) {
    await press('contacts');
    expect(names('[aria-busy="true"]')).toEqual(['contacts']);
    await arrive(isOpen);
    expect(names('[aria-busy="true"]')).toEqual([]);
  }
});
