import type { ArConnection } from '../protocol/ar.ts';

/** What the page reads of the AR view's configuration. */
export type ConnectionRecord = Pick<
  ArConnection,
  'Freeswitch' | 'TurnServers' | 'isAudioMuted' | 'hostname'
> & {
  AudioRoomNumber: number | string;
};

export type ArHostMessage = { type: 'startCall'; payload: ConnectionRecord } | { type: 'mute' | 'unmute' };

/**
 * The AR host puts it on the window as `arHost`, perhaps only after the page has loaded. An event `arhostready` on
 * the window spares it the time until the next look.
 */
interface HostBridge {
  postMessage(message: { type: 'ready' | 'audioConnected' }): void;
  addEventListener(name: 'message', listener: (event: { data: string }) => void): void;
}

const BRIDGE_READY = 'arhostready';
const LOOK_EVERY = 1000;

const bridge = () => (globalThis as { arHost?: HostBridge }).arHost;

export function tellHost(type: 'ready' | 'audioConnected'): void {
  try {
    bridge()?.postMessage({ type });
  } catch (error) {
    console.error('The host could not be told.', error);
  }
}

function parsed(text: string): ArHostMessage | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** Greets the host once it is there, and hears what it wants from then on. */
export function waitForHostBridge(hear: (message: ArHostMessage) => void): void {
  const life = new AbortController();
  const timer = setInterval(meet, LOOK_EVERY);

  function meet() {
    const host = bridge();
    if (!host) return;
    clearInterval(timer);
    life.abort();
    // This listens before the greeting is sent, which a host may answer at once.
    host.addEventListener('message', ({ data }) => {
      const message = parsed(data);
      if (message) hear(message);
    });
    tellHost('ready');
  }

  addEventListener(BRIDGE_READY, meet, life);
  meet();
}
