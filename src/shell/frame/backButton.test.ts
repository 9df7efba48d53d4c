// @vitest-environment happy-dom
import Menu from '@mui/material/Menu';
import { cleanup, render } from '@testing-library/react';
import { createElement } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { testShell } from '../testing.tsx';
import { followBackButton } from './backButton.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  cleanup();
});

async function setUp() {
  let press = () => {};
  const quit = vi.fn<() => void>();
  const { shell, said } = await testShell({ host: { quit } });
  vi.spyOn(shell.host, 'on').mockImplementation((_, listener) => void (press = listener));
  followBackButton(shell, new AbortController().signal);
  return { press, quit, said };
}

it('closes an open menu, and asks nothing', async () => {
  const { press, said } = await setUp();
  const onClose = vi.fn<() => void>();
  render(createElement(Menu, { open: true, anchorEl: document.body, onClose }));
  press();
  expect([onClose.mock.calls.length, said.mock.calls.length]).toEqual([1, 0]);
});

it('leaves the app at the second press, when that comes soon enough', async () => {
  const { press, quit, said } = await setUp();
  press();
  vi.advanceTimersByTime(3500);
  press();
  expect(said).toHaveBeenCalledTimes(2);
  expect(quit).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2900);
  press();
  expect(quit).toHaveBeenCalledOnce();
  press();
  expect(said).toHaveBeenCalledTimes(3);
});
