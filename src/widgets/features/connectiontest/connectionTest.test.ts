// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { startWidgets } from '../../app/testing.ts';
import { createConnectionTest } from './connectionTest.ts';
import plugin from './plugin.ts';

test('the settings are asked for where no socket gets through', () => {
  const { shell, widgets } = startWidgets(plugin);
  shell.frame.dispatchEvent(new Event('offline'));
  const call = vi.spyOn(widgets.restClient, 'call').mockResolvedValue({});
  widgets.service(createConnectionTest).onSetConstant();
  expect(widgets.line.isUp.get()).toBe(false);
  expect(call.mock.calls.map(([name]) => name)).toEqual(['POST /api/connectiontest/constants']);
});
