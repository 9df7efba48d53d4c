import { followPresses } from '../../../shared/presses.ts';
import type { Platform } from '../platform.ts';
import type { Logger } from '../reports/logger.ts';
import type { Storage } from '../storage/storage.ts';

interface NamedSound {
  name: string;
  url: string;
  loop?: boolean;
}

type Entry = NamedSound & { player: HTMLAudioElement };

/** Names count in any case; an unknown one does nothing. */
export interface Sound {
  /**
   * Notices presses in a frame of the page. Safari plays a sound without a press only if it was loaded in an earlier one.
   */
  follow(frame: Window): void;
  initialize(sounds: NamedSound[]): void;
  /** Adds a sound. A name that exists keeps the sound that it has. */
  create(sound: NamedSound): Entry;
  /** Does nothing while the person has sounds switched off. */
  play(name: string, properties?: { loop?: boolean }): void;
  pause(name: string): void;
  stop(name: string): void;
  stopAll(): void;
  getAudioElement(name: string): HTMLAudioElement | false;
  isMuted(): boolean;
  mute(): void;
  unmute(): void;
}

export const namedSounds = [
  ...['ringtone', 'outgoing_call', 'notification'].map((name) => ({
    name,
    url: `assets/audio/${name}.mp3`,
  })),
  { name: 'new_message', url: 'widgets/src/static/assets/audio/new-message-notification.mp3' },
];

interface Needs {
  logger: Pick<Logger, 'dev' | 'error'>;
  platform: Pick<Platform, 'iOSApp'>;
  storage: Pick<Storage, 'data'>;
}

/** The client's sounds. Their files are fetched at the first press, or before. */
export function createSound({ logger, platform, storage }: Needs): Sound {
  const entries = new Map<string, Entry>();
  const isMuted = () => storage.data.systemSounds === false;
  const playerOf = (name: string) => {
    const player = entries.get(name.toLowerCase())?.player;
    // A file that failed to load, as on a lost line, is never asked for again by itself.
    if (player?.error) player.load();
    return player;
  };

  const locked = new AbortController();
  // Carries a call's sound where its own element, which is new in each call, would wait for a press.
  const callSound = Object.assign(document.createElement('audio'), { id: 'call-sound' });
  document.body.append(callSound);
  const unlock = () => {
    locked.abort();
    callSound.load();
    for (const { player } of entries.values()) if (player.paused) player.load();
  };
  const follow = (frame: Window) => followPresses(frame, unlock, locked.signal);
  follow(window);

  const create = (sound: NamedSound) => {
    const { name, url, loop = false } = sound;
    const entry = entries.get(name.toLowerCase()) ?? {
      ...sound,
      player: Object.assign(document.createElement('audio'), { preload: 'none', src: url, loop }),
    };
    entries.set(name.toLowerCase(), entry);
    return entry;
  };

  const stop = (name: string) => {
    const player = playerOf(name);
    if (!player) return;
    player.pause();
    player.currentTime = 0;
    player.loop = false;
  };

  const stopAll = () => {
    for (const name of entries.keys()) stop(name);
  };

  return {
    follow,
    initialize: (sounds) => sounds.forEach(create),
    create,
    play(name, properties) {
      const player = playerOf(name);
      // The iOS app leaves sounds to the phone.
      if (!player || isMuted() || platform.iOSApp) return;
      Object.assign(player, properties)
        .play()
        .then(
          () => logger.dev(new Date(), `Playing ${name.toLowerCase()}.`),
          (error) => logger.error(new Date(), error),
        );
    },
    pause: (name) => playerOf(name)?.pause(),
    stop,
    stopAll,
    getAudioElement: (name) => playerOf(name) ?? false,
    isMuted,
    mute() {
      storage.data.systemSounds = false;
      stopAll();
    },
    unmute() {
      storage.data.systemSounds = true;
    },
  };
}
