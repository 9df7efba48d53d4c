// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { startWidgets } from '../../app/testing.ts';
import { createConnectionTest } from './connectionTest.ts';
import plugin from './plugin.ts';

test('the settings are asked for where no socket gets through, and again when the question got lost', async () => {
  const { shell, widgets } = startWidgets(plugin);
  shell.frame.dispatchEvent(new Event('offline'));
  const call = vi
    .spyOn(widgets.restClient, 'call')
    .mockRejectedValueOnce(new RequestError(0))
    .mockResolvedValue({});
  widgets.service(createConnectionTest).onSetConstant();
  expect(widgets.line.isUp.get()).toBe(false);
  const names = () => call.mock.calls.map(([name]) => name);
  await expect.poll(names).toEqual(Array(2).fill('POST /api/connectiontest/constants'));
});
