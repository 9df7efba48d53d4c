import type { ClientConfig } from '../../../protocol/connection.ts';
import type { FromServer } from '../../../protocol/contract.ts';
import type { SpeedTestResults } from '../../../protocol/problemReports.ts';
import { pause } from '../../../shared/pause.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { App } from '../app.ts';
import type { Platform } from '../platform.ts';
import type { Socket } from '../server/socket.ts';
import {
  builtInQuality,
  isQualityClass,
  KIB,
  kilobitsPerSecond,
  stages,
  verdict,
  type QualityTable,
  type ConnectionType,
} from './quality.ts';

export interface TestProgress extends Omit<SpeedTestResults, 'resultConnectionType'> {
  /** "timeout": the server fell silent, and the class is a guess. */
  phase: 'idle' | 'running' | 'finished' | 'timeout';
  /** The stage; empty before the first answer. */
  probing: string;
  percent: number;
}

export interface QOSProvider {
  /** The classes as built in or as the server has them. */
  qualitySettings: QualityTable;
  progress: Readable<TestProgress>;
  /** Measures the line to the server and takes the class that it found. */
  performFullSpeedTest(): Promise<ConnectionType>;
  getConnectionType(): ConnectionType;
  setConnectionType(type: ConnectionType): void;
  /** Of the last full test; null until there is one. */
  getTestResults(): SpeedTestResults | null;
}

const UNMEASURED = { probing: '', percent: 10, avgLatency: 0, avgUpstream: 0, avgDownstream: 0 };
const PERCENT_AFTER_PINGS = 30;
const PERCENT_A_PROBE = 5;
const CHUNK = 'B'.repeat(1023);
const PINGS = 10;
const PROBES = 3;
const MOST_FAILURES = 10;
const PAUSE = 1000;
const LONGEST_PROBE = 30_000;
const SILENCE = new Error('The server does not answer the speed test.');

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

type Line = Pick<Socket, 'connected' | 'on' | 'emit' | 'emitUncompressed'>;

/** Resolves with the payload of the next `event`. */
function next(socket: Line, app: Pick<App, 'onEvent'>, event: keyof FromServer): Promise<unknown> {
  const wait = new AbortController();
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error(`No ${event} came.`));
    const timer = setTimeout(reject, LONGEST_PROBE, SILENCE);
    wait.signal.addEventListener('abort', () => clearTimeout(timer));
    socket.on(event, resolve, wait);
    app.onEvent('disconnect', fail, wait);
  }).finally(() => wait.abort());
}

export function createQOSProvider({
  socket,
  app,
  platform,
}: {
  socket: Line;
  platform: Pick<Platform, 'iOSApp'>;
  app: Pick<App, 'config' | 'onEvent'>;
}): QOSProvider {
  const progress = state<TestProgress>({ phase: 'idle', ...UNMEASURED });
  const report = (news: Partial<TestProgress>) => progress.set({ ...progress.get(), ...news });
  const qualitySettings: QualityTable = { ...builtInQuality };
  let connectionType: ConnectionType = '';
  let running: Promise<ConnectionType> | null = null;
  let results: SpeedTestResults | null = null;

  const override = (config?: ClientConfig) => Object.assign(qualitySettings, config?.av?.qualitySettings);
  override(app.config);
  app.onEvent('config', override);

  /** Tries again after a lost connection, but not for ever. */
  async function insist<T>(attempt: () => Promise<T>): Promise<T> {
    for (let failures = 0; failures < MOST_FAILURES; failures++) {
      if (socket.connected) {
        try {
          return await attempt();
        } catch (error) {
          if (error === SILENCE) throw error;
        }
      }
      console.info('Attempt to perform Speedtest:', failures + 1);
      await pause(PAUSE);
    }
    throw new Error('The server could not be reached for a speed test.');
  }

  async function repeat<T>(times: number, attempt: () => Promise<T>): Promise<T[]> {
    const answers: T[] = [];
    while (answers.length < times) answers.push(await insist(attempt));
    return answers;
  }

  /** Milliseconds there and back. */
  async function ping(): Promise<number> {
    const start = performance.now();
    const pong = next(socket, app, 'connection:pong');
    socket.emit('connection:ping');
    await pong;
    return performance.now() - start;
  }

  /** Sends so many bytes and has as many sent back; the server tells how long its half took. */
  async function probe(bytes: number) {
    const uploaded = next(socket, app, '>SPD');
    const started = next(socket, app, '<SPU').then(() => performance.now());
    const downloaded = next(socket, app, '<SPE').then(() => performance.now());
    // All end with the connection, maybe before they are waited for.
    for (const answer of [uploaded, started, downloaded]) answer.catch(() => {});
    socket.emit('>SPU', bytes);
    for (let sent = 0; sent < bytes; sent += KIB) {
      socket.emitUncompressed('>SPB', CHUNK);
      // The iOS app's web view stalls on a burst.
      if (platform.iOSApp) await pause(0);
    }
    socket.emitUncompressed('>SPE');
    const upTime = Number(await uploaded);
    const downTime = (await downloaded) - (await started);
    return {
      up: Math.floor(kilobitsPerSecond(bytes, upTime)),
      down: Math.floor(kilobitsPerSecond(bytes, downTime)),
    };
  }

  /** A line that breaks for good counts as a slow one, with what was measured until then. */
  async function measure(): Promise<
    SpeedTestResults & { resultConnectionType: ConnectionType; error?: 'timeout' }
  > {
    const found = { avgLatency: 0, avgUpstream: 0, avgDownstream: 0 };
    try {
      found.avgLatency = Math.trunc(mean(await repeat(PINGS, ping)));
      report({ ...found, probing: 'Latency', percent: PERCENT_AFTER_PINGS });
      for (const stage of stages) {
        const probing = stage.type === 'LTE' ? 'LTE/LAN/WIFI' : stage.type;
        const probes = await repeat(PROBES, async () => {
          const rates = await probe(stage.bytes);
          report({ probing, percent: progress.get().percent + PERCENT_A_PROBE });
          return rates;
        });
        found.avgUpstream = mean(probes.map(({ up }) => up));
        found.avgDownstream = mean(probes.map(({ down }) => down));
        report(found);
        const type = verdict(stage, found.avgUpstream);
        if (type) return { resultConnectionType: type, ...found };
      }
    } catch {
      return { resultConnectionType: 'EDGE', ...found, error: 'timeout' };
    }
    return { resultConnectionType: 'LTE', ...found };
  }

  function setConnectionType(type: ConnectionType) {
    if (!isQualityClass(type)) throw new Error('connectionType not valid');
    connectionType = type;
  }

  return {
    qualitySettings,
    progress,
    getConnectionType: () => connectionType,
    setConnectionType,
    getTestResults: () => results,
    performFullSpeedTest() {
      connectionType = '';
      results = null;
      if (!running) report({ phase: 'running', ...UNMEASURED });
      running ??= measure().then(({ error, ...found }) => {
        running = null;
        results = found;
        connectionType = found.resultConnectionType;
        report({ phase: error ?? 'finished', percent: 100 });
        return connectionType;
      });
      return running;
    },
  };
}
