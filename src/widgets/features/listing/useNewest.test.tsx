// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';

import { startWidgets } from '../../app/testing.ts';
import { WidgetsContext } from '../../app/useWidgets.ts';
import { useNewest } from './useNewest.ts';

it('asks at once, and again for who comes back to it or to the server, until the list is left', () => {
  const { widgets, shell, handOver } = startWidgets();
  handOver();
  widgets.router.go('/training?navigation=1');
  const ask = vi.fn();
  const { unmount } = renderHook(() => useNewest(ask), {
    wrapper: ({ children }) => <WidgetsContext value={widgets}>{children}</WidgetsContext>,
  });
  expect(ask).toHaveBeenCalledTimes(1);
  const comeBack = () => act(() => void document.dispatchEvent(new Event('visibilitychange')));
  comeBack();
  expect(ask).toHaveBeenCalledTimes(2);
  act(() => shell.send('register'));
  expect(ask).toHaveBeenCalledTimes(3);
  shell.send('route', '/training');
  expect(ask).toHaveBeenCalledTimes(4);
  shell.send('route', '/conference');
  unmount();
  comeBack();
  shell.send('register');
  expect(ask).toHaveBeenCalledTimes(4);
});
