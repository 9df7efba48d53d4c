// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { reportMedia } from '../call/testing.ts';
import CallBelowTool from './CallBelowTool.tsx';

afterEach(cleanup);

test('the microphone below a tool is that of the call, for as long as the call lasts', async () => {
  const { shell, enterCall, show } = await testShell({ features: ['conference'] });
  show(<CallBelowTool />);
  await enterCall('c');
  expect(screen.queryByRole('button')).toBeNull();
  const toScreen = vi.spyOn(shell.rcMessenger, 'send');
  const button = { icon: 'mic', label: 'Mute', title: 'Mute microphone', isPressed: false };
  reportMedia(shell, { microphone: button });
  fireEvent.click(screen.getByRole('button', { name: 'Mute', pressed: false }));
  expect(toScreen).toHaveBeenLastCalledWith('conference:toggle-microphone', undefined);
  // Only the call says how the microphone stands now, whoever has switched it.
  screen.getByRole('button', { name: 'Mute', pressed: false });
  reportMedia(shell, { microphone: { ...button, icon: 'mic_off', isPressed: true } });
  screen.getByRole('button', { name: 'Mute', pressed: true });
  // A member who may not switch it can still hang up.
  reportMedia(shell, { microphone: undefined });
  expect(screen.getAllByRole('button')).toHaveLength(1);
});

test('the line below a tool names who waits before the call, until they have their answer, and a lost line', async () => {
  const { shell, enterCall, show } = await testShell({ features: ['conference'] });
  show(<CallBelowTool />);
  await enterCall('c');
  act(() => shell.app.trigger('register'));
  const reads = (media: Parameters<typeof reportMedia>[1]) => {
    reportMedia(shell, { isAlone: true, ...media });
    return screen.getByRole('status').textContent;
  };
  expect(reads({ waiting: 'Kim' })).toContain('joinRequestText');
  expect(reads({ waiting: undefined })).toBe('views.conference.text.alone');
  act(() => shell.app.trigger('disconnect'));
  screen.getByText('dialog.offline.text.noInternetConnection');
});
