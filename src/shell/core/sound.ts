import type { Logger } from './logger.ts';
import type { Platform } from './platform.ts';
import type { Storage } from './storage.ts';

export type SoundName = 'ringtone' | 'outgoing_call' | 'notification';

export interface Sound {
  /** Does nothing while the person has sounds switched off. */
  play(name: SoundName, properties?: { loop?: boolean }): void;
  stop(name: SoundName): void;
  stopAll(): void;
  isMuted(): boolean;
  mute(): void;
  unmute(): void;
}

const files: Record<SoundName, string> = {
  ringtone: 'assets/audio/ringtone.mp3',
  outgoing_call: 'assets/audio/outgoing_call.mp3',
  notification: 'assets/audio/notification.mp3',
};

interface Needs {
  logger: Pick<Logger, 'dev' | 'error'>;
  platform: Pick<Platform, 'iOSApp'>;
  storage: Pick<Storage, 'data'>;
}

/** The client's sounds. Each file is fetched when it is first heard. */
export function createSound({ logger, platform, storage }: Needs): Sound {
  const players = new Map<SoundName, HTMLAudioElement>();
  const isMuted = () => storage.data.systemSounds === false;

  const playerOf = (name: SoundName) => {
    const player = players.get(name) ?? new Audio(files[name]);
    players.set(name, player);
    return player;
  };

  const stop = (name: SoundName) => {
    const player = players.get(name);
    if (!player) return;
    player.pause();
    player.currentTime = 0;
    player.loop = false;
  };

  const stopAll = () => {
    for (const name of players.keys()) stop(name);
  };

  return {
    play(name, { loop = false } = {}) {
      // The iOS app leaves sounds to the phone.
      if (isMuted() || platform.iOSApp) return;
      const player = playerOf(name);
      player.loop = loop;
      player.play().then(
        () => logger.dev(new Date(), `Playing ${name}.`),
        (error) => logger.error(new Date(), error),
      );
    },
    stop,
    stopAll,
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
