// @vitest-environment happy-dom
import { cleanup } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { WidgetsScreen } from './WidgetsPage.tsx';

vi.mock('../../components/embedding/RcWrapper.tsx', () => ({ default: () => null }));

afterEach(cleanup);

test.each([
  ['reads their number out', 'GET_SERVICE', 1],
  ['waits to be let in', 'JOIN', 1],
  ['only enters a number', 'PROVIDE_SERVICE', 0],
])('a phone stays awake for as long as somebody waits for others: who %s', async (_, name, times) => {
  const { shell, show } = await testShell();
  const [stay, sleep] = (['keepAlive', 'allowSleep'] as const).map((way) => vi.spyOn(shell.app, way));
  const { unmount } = show(<WidgetsScreen page={{ name, params: {} }} />);
  expect([stay, sleep].map((spy) => spy?.mock.calls.length)).toEqual([times, 0]);
  unmount();
  expect(sleep).toHaveBeenCalledTimes(times);
});
