// @vitest-environment happy-dom
import { expect, onTestFinished, test } from 'vitest';

import { testChat } from '../testing.ts';
import { createPlayer, pauseSound } from './player.ts';

test('of two voice messages only the one begun last sounds, and none beside a video or the own recording', async () => {
  const { shell } = await testChat();
  const life = new AbortController();
  onTestFinished(() => life.abort());
  const players = ['one', 'two'].map((name) => {
    const player = createPlayer(shell);
    player.load({ address: `https://server/${name}`, fetch: async () => new Blob() }, life.signal);
    return player;
  });
  const sounding = () => players.map(({ playback }) => playback.get().isPlaying);
  for (const { toggle } of players) await toggle();
  expect(sounding()).toEqual([false, true]);
  pauseSound();
  expect(sounding()).toEqual([false, false]);
});
