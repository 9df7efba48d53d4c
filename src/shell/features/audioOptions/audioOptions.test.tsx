// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { testShell } from '../../testing.tsx';
import { AudioHint } from './AudioHint.tsx';
import AudioOptions from './AudioOptions.tsx';

vi.mock(import('../../core/buildProfile.ts'), async (original) => ({
  ...(await original()),
  dialInNumber: '+4930 23125000',
}));

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

async function inCall(features: string[] = []) {
  const { shell, enterCall, show } = await testShell({
    page: 'conference',
    user: { role: 'expert', team: 't1' },
    features,
    tables: { en: { 'dialog.audioHint.text.closingIn': 'Closes in {{time_remaining}} s' } },
  });
  await enterCall('c1');
  const end = vi.fn();
  return { shell, show, end, props: { locals: {}, close: end, cancel: end } };
}

const pass = (time: number) => act(() => vi.advanceTimersByTimeAsync(time));

test('a team that cannot dial in has one way only, and connecting that fails comes to an end', async () => {
  const { shell, show, props, end } = await inCall();
  vi.useFakeTimers();
  const { container } = show(<AudioOptions {...props} />);
  expect(screen.getAllByRole('tab')).toHaveLength(1);

  fireEvent.click(screen.getByRole('button', { name: /button\.connect/ }));
  expect(container.querySelector('.spinner')).not.toBeNull();
  await pass(10_000);
  expect(container.querySelector('.spinner')).toBeNull();
  expect(screen.getByRole('status').textContent).toContain('NotConnected');

  act(shell.callControl.hangUp);
  expect(end).toHaveBeenCalledOnce();
});

test('whoever has lost the line counts as connected once they hear the others again', async () => {
  const { shell, show, props } = await inCall();
  show(<AudioOptions {...props} />);
  const texts = [false, true].map((isReceiving) => {
    const live = shell.sessionControl.live.get();
    act(() =>
      shell.sessionControl.follow({ ...live, audio: { ...live.audio, isConnected: true, isReceiving } }),
    );
    return screen.getByRole('status').textContent;
  });
  expect(texts).toEqual([expect.stringContaining('NotConnected'), expect.stringContaining('yConnected')]);
});

test('a team that can dial in calls the number from its phone', async () => {
  const dial = vi.fn(async () => {});
  const { show, enterCall } = await testShell({ page: 'conference', features: ['CALL_IN'], host: { dial } });
  await enterCall('c1');
  show(<AudioOptions locals={{}} close={() => {}} cancel={() => {}} />);
  act(() => screen.getByRole('tab', { name: 'dialog.audioSettings.button.phone' }).click());
  screen.getByRole('button', { name: 'views.notifications.service.action.call' }).click();
  expect(dial).toHaveBeenCalledWith(expect.stringMatching(/^\+\d+$/));
});

test('without a telephone the number can be copied but not dialled', async () => {
  const { shell, show, props } = await inCall(['CALL_IN']);
  const copy = vi.spyOn(shell.app, 'copy').mockReturnValue();
  show(<AudioOptions {...props} />);
  fireEvent.click(screen.getByRole('tab', { name: /phone/ }));
  fireEvent.click(screen.getByRole('button', { name: /^\+\d+ \d+$/ }));
  expect(copy.mock.lastCall?.[0]).toMatch(/^\+\d+$/);
  expect(screen.queryByRole('button', { name: /action\.call/ })).toBeNull();
});

test('the hint counts ten seconds down and then closes itself', async () => {
  const { show, props, end } = await inCall();
  vi.useFakeTimers();
  const { container } = show(<AudioHint {...props} />);
  const seconds = () => container.querySelector('b')?.textContent;
  await pass(900);
  expect(seconds()).toBe('10');
  await pass(100);
  expect(seconds()).toBe('9');
  await pass(9000);
  expect([seconds(), end.mock.calls.length]).toEqual(['0', 0]);
  await pass(100);
  expect(end).toHaveBeenCalledOnce();
});
