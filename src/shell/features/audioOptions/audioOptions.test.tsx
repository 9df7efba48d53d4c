// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { AudioHint } from './AudioHint.tsx';
import AudioOptions from './AudioOptions.tsx';

test('a team that can dial in calls the number from its phone', async () => {
  const dial = vi.fn(async () => {});
  const { show, enterCall } = await testShell({ page: 'conference', features: ['CALL_IN'], host: { dial } });
  await enterCall('c1');
  show(<AudioOptions locals={{}} close={() => {}} cancel={() => {}} />);
  act(() => screen.getByRole('tab', { name: 'dialog.audioSettings.button.phone' }).click());
  screen.getByRole('button', { name: 'views.notifications.service.action.call' }).click();
  expect(dial).toHaveBeenCalledWith(expect.stringMatching(/^\+\d+$/));
});

test('the hint goes by itself after ten seconds', async () => {
  const { show } = await testShell();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const close = vi.fn();
  show(<AudioHint locals={{}} close={close} cancel={() => {}} />);
  act(() => vi.advanceTimersByTime(10_000));
  expect(close).not.toHaveBeenCalled();
  act(() => vi.advanceTimersByTime(100));
  expect(close).toHaveBeenCalled();
});
