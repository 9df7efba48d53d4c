import type { ArConnection } from '../protocol/ar.ts';

/** What the page reads of the AR view's configuration. */
export type ConnectionRecord = Pick<
  ArConnection,
  'Freeswitch' | 'TurnServers' | 'isAudioMuted' | 'hostname'
> & {
  AudioRoomNumber: number | string;
};

export type ArHostMessage = { type: 'startCall'; payload: ConnectionRecord } | { type: 'mute' | 'unmute' };

/** The AR host's web view puts it on the window, perhaps only after the page has loaded. */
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

export function waitForHostBridge(): void {
  if (bridge()) tellHost('ready');
  else setTimeout(waitForHostBridge, LOOK_EVERY);
}

function parsed(text: string): ArHostMessage | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

export function hearHost(hear: (message: ArHostMessage) => void): void {
  const listen = () =>
    bridge()?.addEventListener('message', ({ data }) => {
      const message = parsed(data);
      if (message) hear(message);
    });
  if (bridge()) listen();
  else addEventListener(BRIDGE_READY, listen, { once: true });
}
