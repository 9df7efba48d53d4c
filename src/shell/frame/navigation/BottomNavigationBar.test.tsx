// @vitest-environment happy-dom
import { cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import { fakeFrame } from '../fakeFrame.tsx';
import { BottomNavigationBar } from './BottomNavigationBar.tsx';

let width = 0;
beforeEach(() => {
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockImplementation(() => width);
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const bottom = ['DASHBOARD', 'REMOTE_SERVICE', 'CHAT', 'CONTACTS'];
const names = (selector: string) =>
  [...document.querySelectorAll(`${selector} .bottom-navigation-title`)].map(
    ({ textContent }) => textContent,
  );

it('puts what finds no room into a menu; what is not open to the person keeps its place free', () => {
  const { show, opened } = fakeFrame({
    bottom,
    features: ['DASHBOARD', 'REMOTE_SERVICE', 'CONTACTS'],
    user: { role: 'expert' },
  });
  width = 260;
  show(<BottomNavigationBar />);
  expect(names('nav > button')).toEqual(['DASHBOARD', 'REMOTE_SERVICE', 'general.label.more']);
  expect(names('.overflow-menu')).toEqual(['CONTACTS']);

  width = 320;
  fireEvent(window, new Event('resize'));
  expect(names('nav > button')).toEqual(['DASHBOARD', 'REMOTE_SERVICE', 'CONTACTS']);
  fireEvent.click(screen.getByTitle('REMOTE_SERVICE'));
  expect(opened).toHaveBeenCalledWith('PROVIDE_SERVICE');
});

it.each([
  [0, 'CHAT'],
  [99, '99CHAT'],
  [150, '99+CHAT'],
])('shows %i unread messages as %s', (unread, text) => {
  width = 400;
  const { show } = fakeFrame({ bottom, features: ['CHAT'] }, { chat: { unreadMessages: state(unread) } });
  show(<BottomNavigationBar />);
  expect(screen.getByTitle('CHAT').textContent?.replace('home', '')).toBe(text);
});
