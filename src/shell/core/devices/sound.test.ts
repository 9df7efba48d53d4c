// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest';

import { createSound, namedSounds } from './sound.ts';

afterEach(() => {
  vi.restoreAllMocks();
});

it('plays unless sounds are switched off, which also ends what is looping', () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockImplementation(() => {});
  const storage: any = { data: {} };
  const logger = { dev() {}, error() {} };
  const sound = createSound({ storage, logger, platform: { iOSApp: false } });
  sound.initialize(namedSounds);

  sound.play('unknown');
  sound.play('RINGTONE', { loop: true });
  expect(play).toHaveBeenCalledOnce();
  const ringtone = play.mock.contexts[0] as HTMLMediaElement;
  expect(ringtone.loop).toBe(true);
  expect(sound.create({ name: 'Ringtone', url: 'other.mp3' }).player).toBe(ringtone);

  sound.mute();
  expect(pause.mock.contexts).toContain(ringtone);
  expect(ringtone.loop).toBe(false);
  sound.play('notification');
  expect(play).toHaveBeenCalledOnce();

  sound.unmute();
  sound.play('notification');
  expect(play).toHaveBeenCalledTimes(2);

  const inApp = createSound({ storage, logger, platform: { iOSApp: true } });
  inApp.initialize(namedSounds);
  inApp.play('notification');
  expect(play).toHaveBeenCalledTimes(2);
});

it('a sound whose file could not be loaded at the first press is loaded again when it is due', () => {
  const heard: string[] = [];
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockImplementation(() => void heard.push('load'));
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async () => void heard.push('play'));
  const logger = { dev() {}, error() {} };
  const sound = createSound({ storage: { data: {} } as any, logger, platform: { iOSApp: false } });
  const { player } = sound.create({ name: 'ringtone', url: 'ringtone.mp3' });
  Object.defineProperty(player, 'error', { value: { code: 4 } });
  sound.play('ringtone');
  expect(heard).toEqual(['load', 'play']);
});
