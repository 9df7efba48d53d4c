// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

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

test('a voice message that went with the line can be heard once that is back', async () => {
  const { shell } = await testChat();
  const sounds: HTMLAudioElement[] = [];
  const Sound = Audio;
  vi.stubGlobal('Audio', function Audio() {
    return sounds[sounds.push(new Sound()) - 1];
  });
  const life = new AbortController();
  onTestFinished(() => {
    life.abort();
    vi.unstubAllGlobals();
  });
  const player = createPlayer(shell);
  player.load({ address: 'https://server/one', fetch: async () => new Blob() }, life.signal);
  await player.toggle();
  dispatchEvent(new Event('offline'));
  sounds[0]!.dispatchEvent(new Event('error'));
  expect(player.playback.get().error).toBe('failed');
  dispatchEvent(new Event('online'));
  await player.toggle();
  expect(player.playback.get()).toMatchObject({ error: undefined, isPlaying: true });
});
