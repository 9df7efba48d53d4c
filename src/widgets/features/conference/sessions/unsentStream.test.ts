/*
 * Shows a watcher one stream several times under fake timers, and tells by the calls of `release`
 * whether it lets go at once, after a wait or never.
 */
import { afterEach, expect, it, vi } from 'vitest';

import { createStream } from '../../../../media/streams.fixture.ts';
import { watchUnsentStream } from './unsentStream.ts';

afterEach(() => vi.useRealTimers());

// With two looks of `false` the second changes nothing, so the wait that the first began runs on.
it.each([
  ['a claim that is granted', {}, [false, true], 'never'],
  ['a claim that is lost to a later one', {}, [false, true, false], 'at once'],
  ['a claim that gets no answer', {}, [false, false], 'later'],
  ['a shared screen while the line is lost', { isScreenStream: true }, [true, undefined, true], 'never'],
  [
    'a shared screen when another sends by then',
    { isScreenStream: true },
    [true, undefined, false],
    'at once',
  ],
  ['a stream of the shell', { isExternal: true }, [true, false], 'never'],
  ['a microphone that comes back', {}, [true, 'asked', true], 'never'],
  ['a microphone that may not come back', {}, [true, 'asked'], 'later'],
] as const)('%s (%j, sending: %j) is released %s', (_, marks, looks, when) => {
  vi.useFakeTimers();
  const release = vi.fn();
  const look = watchUnsentStream(release);
  const stream = createStream(marks);
  // The same stream object each time, because the watcher compares by identity.
  for (const isSending of looks) look(stream, isSending);
  // Before any timer runs, only a lost claim has released.
  expect(release).toHaveBeenCalledTimes(Number(when === 'at once'));
  vi.runAllTimers();
  expect(release).toHaveBeenCalledTimes(Number(when !== 'never'));
});
