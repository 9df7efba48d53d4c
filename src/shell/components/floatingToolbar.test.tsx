// @vitest-environment happy-dom
import { cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../testing.tsx';
import { FloatingToolbar } from './FloatingToolbar.tsx';

afterEach(cleanup);

test('a floating toolbar has a way out, unless it is told to do without', async () => {
  const { show } = await testShell();
  const close = vi.fn<() => void>();
  show(<FloatingToolbar noClose>Pen</FloatingToolbar>);
  expect(screen.queryByRole('button')).toBeNull();
  show(<FloatingToolbar closeAction={close}>Pen</FloatingToolbar>);
  fireEvent.click(screen.getByRole('button', { name: 'general.button.close' }));
  expect(close).toHaveBeenCalledOnce();
  expect(() => show(<FloatingToolbar>Pen</FloatingToolbar>)).toThrow('You must define "close-action"');
});
