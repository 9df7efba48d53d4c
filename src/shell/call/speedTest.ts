import type { ClientConfig } from '../../protocol/connection.ts';
import type { App, ConnectionType, QOSProvider, Socket } from '../core/services.ts';
import { builtInQuality, kilobitsPerSecond, stages, verdict } from './quality.ts';
import type { QualityTable } from './quality.ts';

const CLASSES: readonly string[] = Object.keys(builtInQuality);
const CHUNK = 'B'.repeat(1023);
const PINGS = 10;
const PROBES = 3;
const MOST_FAILURES = 10;
const PAUSE = 1000;
/** A lost connection takes the answer with it. */
const LONGEST_PROBE = 30_000;

const pause = () => new Promise<void>((resolve) => setTimeout(resolve, PAUSE));

type Line = Pick<Socket, 'connected' | 'on' | 'off' | 'emit'>;

/** Resolves with the payload of the next `event`. */
function next(socket: Line, app: Pick<App, 'onEvent' | 'removeEvent'>, event: string): Promise<unknown> {
  return new Promise((resolve, reject) => {
    const end = () => {
      clearTimeout(timer);
      socket.off(event, hear);
      app.removeEvent('disconnect', fail);
    };
    const hear = (payload: unknown) => {
      end();
      resolve(payload);
    };
    const fail = () => {
      end();
      reject(new Error(`No ${event} came.`));
    };
    const timer = setTimeout(fail, LONGEST_PROBE);
    socket.on(event, hear);
    app.onEvent('disconnect', fail);
  });
}

export function createQOSProvider({
  socket,
  app,
}: {
  socket: Line;
  app: Pick<App, 'config' | 'onEvent' | 'removeEvent'>;
}): QOSProvider & { qualitySettings: QualityTable } {
  const qualitySettings: QualityTable = { ...builtInQuality };
  let connectionType: ConnectionType = '';
  let running: Promise<ConnectionType> | null = null;

  const override = (config?: ClientConfig) => Object.assign(qualitySettings, config?.av?.qualitySettings);
  override(app.config);
  app.onEvent('config', override);

  /** Tries again after a lost connection, but not for ever. */
  async function insist<T>(attempt: () => Promise<T>): Promise<T> {
    for (let failures = 0; failures < MOST_FAILURES; failures++) {
      if (socket.connected) {
        try {
          return await attempt();
        } catch {
          // Counts as a failure like a missing connection.
        }
      }
      await pause();
    }
    throw new Error('The server could not be reached for a speed test.');
  }

  async function ping() {
    const pong = next(socket, app, 'connection:pong');
    socket.emit('connection:ping');
    await pong;
  }

  /** Sends so many bytes and has as many sent back; the server tells how long its half took. */
  async function probe(bytes: number): Promise<number> {
    const uploaded = next(socket, app, '>SPD');
    const downloaded = next(socket, app, '<SPE');
    // Both end with the connection; only the first is waited for by then.
    downloaded.catch(() => {});
    socket.emit('>SPU', bytes);
    for (let sent = 0; sent < bytes; sent += 1024) socket.emit('>SPB', CHUNK);
    socket.emit('>SPE');
    const milliseconds = Number(await uploaded);
    await downloaded;
    return kilobitsPerSecond(bytes, milliseconds);
  }

  async function measure(): Promise<ConnectionType> {
    for (let pings = 0; pings < PINGS; pings++) await insist(ping);
    for (const stage of stages) {
      let sum = 0;
      for (let probes = 0; probes < PROBES; probes++)
        sum += Math.floor(await insist(() => probe(stage.bytes)));
      const type = verdict(stage, sum / PROBES);
      if (type) return type;
    }
    return 'LTE';
  }

  function setConnectionType(type: ConnectionType) {
    if (!CLASSES.includes(type)) throw new Error('connectionType not valid');
    connectionType = type;
  }

  return {
    qualitySettings,
    getConnectionType: () => connectionType,
    setConnectionType,
    performFullSpeedTest() {
      connectionType = '';
      running ??= measure()
        .catch((): ConnectionType => 'EDGE')
        .then((type) => {
          running = null;
          connectionType = type;
          return type;
        });
      return running;
    },
  };
}
