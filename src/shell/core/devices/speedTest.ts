import type { LiveMedia } from '../../../protocol/conference.ts';
import type { ClientConfig } from '../../../protocol/connection.ts';
import type { SocketEvents } from '../../../protocol/contract.ts';
import type { SpeedTestResults } from '../../../protocol/problemReports.ts';
import { pause } from '../../../shared/pause.ts';
import { state, type Readable } from '../../../shared/state.ts';
import type { App } from '../app.ts';
import type { CallControl } from '../call/callControl.ts';
import { TIME_LIMITS } from '../call/signalling.ts';
import type { Platform } from '../platform.ts';
import type { Socket } from '../server/socket.ts';
import {
  builtInQuality,
  classOf,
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
  /** Measures the line to the server. The class that it finds comes into force, and none is meanwhile. */
  performFullSpeedTest(): Promise<ConnectionType>;
  getConnectionType(): ConnectionType;
  setConnectionType(type: ConnectionType): void;
  /** The results of the last full test; null until there is one. */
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
/** In ms. A longer load means a slow line: all else waits behind it. */
const LONGEST_LOAD = 5000;
const LONGEST_PROBE = 30_000;
/** In ms, including the time without a line. */
const LONGEST_TEST = 300_000;
const LOSS = new Error('The line was lost during the speed test.');
const CHANGE = new Error('The line may be another one than before.');

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

type Line = Pick<Socket, 'connected' | 'on' | 'emit' | 'emitUncompressed'>;

export function createQOSProvider({
  socket,
  app,
  platform,
  callControl,
  sessionControl,
}: {
  socket: Line;
  callControl: Pick<CallControl, 'getCallID' | 'ringing'>;
  sessionControl: { live: { get(): Pick<LiveMedia, 'isJoined'> } };
  platform: Pick<Platform, 'iOSApp'>;
  app: Pick<App, 'config' | 'onEvent'>;
}): QOSProvider {
  const progress = state<TestProgress>({ phase: 'idle', ...UNMEASURED });
  const report = (news: Partial<TestProgress>) => progress.set({ ...progress.get(), ...news });
  const qualitySettings: QualityTable = { ...builtInQuality };
  let connectionType: ConnectionType = '';
  let running: Promise<ConnectionType> | null = null;
  let results: SpeedTestResults | null = null;
  let failures = 0;

  const override = (config?: ClientConfig) => Object.assign(qualitySettings, config?.av?.qualitySettings);
  override(app.config);
  app.onEvent('config', override);

  /** Resolves with the payload of the next `event`; a lost line rejects with `LOSS`, and the question can be asked again. */
  function next(event: keyof SocketEvents, life: AbortSignal, limit = LONGEST_PROBE): Promise<unknown> {
    life.throwIfAborted();
    const wait = new AbortController();
    return new Promise((resolve, reject) => {
      const timer = setTimeout(reject, limit, new Error(`No ${event} came.`));
      wait.signal.addEventListener('abort', () => clearTimeout(timer));
      life.addEventListener('abort', () => reject(life.reason), wait);
      socket.on(event, resolve, wait);
      app.onEvent('disconnect', () => reject(LOSS), wait);
    }).finally(() => wait.abort());
  }

  /** Milliseconds there and back. A lost line only delays it. */
  async function ping(life: AbortSignal): Promise<number> {
    try {
      // The server answers pings before it knows this client, so `line` would come too late.
      if (!socket.connected) await next('connect', life, LONGEST_TEST);
      const start = performance.now();
      const pong = next('connection:pong', life);
      socket.emit('connection:ping');
      await pong;
      return performance.now() - start;
    } catch (error) {
      if (error !== LOSS) throw error;
      return ping(life);
    }
  }

  /** From the first ring until the conference screen has joined, a slow line has enough to carry. */
  const isCallBeginning = () =>
    callControl.getCallID()
      ? !sessionControl.live.get().isJoined
      : TIME_LIMITS[callControl.ringing.get().phase] !== undefined;

  async function makeWay(life: AbortSignal) {
    if (!isCallBeginning()) return;
    while (isCallBeginning()) {
      await pause(PAUSE);
      life.throwIfAborted();
    }
    throw CHANGE;
  }

  async function lookForLine() {
    for (failures = 0; !socket.connected; await pause(PAUSE)) {
      console.info('Attempt to perform Speedtest:', ++failures);
      if (failures >= MOST_FAILURES) throw new Error('The server could not be reached for a speed test.');
    }
  }

  /** Sends so many bytes and has as many sent back; the server tells how long its half took. */
  async function probe(bytes: number, life: AbortSignal) {
    await lookForLine();
    const uploaded = next('>SPD', life);
    const started = next('<SPU', life).then(() => performance.now());
    const downloaded = next('<SPE', life).then(() => performance.now());
    // A lost line rejects all three, also those that nobody awaits by then.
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
      tookLong: Math.max(upTime, downTime) > LONGEST_LOAD,
    };
  }

  /** A line that breaks for good counts as a slow one, with what was measured until then. */
  async function measure(): Promise<
    SpeedTestResults & { resultConnectionType: ConnectionType; error?: 'timeout' }
  > {
    const found = { avgLatency: 0, avgUpstream: 0, avgDownstream: 0 };
    const latencies: number[] = [];
    const life = new AbortController();
    const timer = setTimeout(() => life.abort(), LONGEST_TEST);

    async function measureLatency(pings: number) {
      for (let sent = 0; sent < pings; sent++) latencies.push(await ping(life.signal));
      found.avgLatency = Math.trunc(mean(latencies));
      report({ ...found, probing: 'Latency', percent: PERCENT_AFTER_PINGS });
    }

    async function measureRates(bytes: number): ReturnType<typeof probe> {
      await makeWay(life.signal);
      const start = performance.now();
      try {
        return await probe(bytes, life.signal);
      } catch (error) {
        if (error !== LOSS) throw error;
        const isChoked = performance.now() - start > LONGEST_LOAD;
        await measureLatency(1);
        if (isChoked) throw CHANGE;
        return measureRates(bytes);
      }
    }

    /** Sends larger and larger loads, as long as the line carries them well. */
    async function measureClass(): Promise<ConnectionType> {
      for (const stage of stages) {
        const probing = stage.type === 'LTE' ? 'LTE/LAN/WIFI' : stage.type;
        const probes: Awaited<ReturnType<typeof probe>>[] = [];
        let slow: (typeof probes)[number] | undefined;
        while (probes.length < PROBES && !slow) {
          const rates = await measureRates(stage.bytes);
          probes.push(rates);
          if (rates.tookLong) slow = rates;
          report({ probing, percent: progress.get().percent + PERCENT_A_PROBE });
        }
        // A single slow load decides, whatever the loads before it have shown.
        const counted = slow ? [slow] : probes;
        found.avgUpstream = mean(counted.map(({ up }) => up));
        found.avgDownstream = mean(counted.map(({ down }) => down));
        report(found);
        const type = slow ? classOf(slow.up) : verdict(stage, found.avgUpstream);
        if (type) return type;
      }
      return 'LTE';
    }

    const insist = (): Promise<ConnectionType> =>
      measureClass().catch((error: unknown) => {
        if (error !== CHANGE) throw error;
        report({ percent: PERCENT_AFTER_PINGS });
        return insist();
      });

    try {
      await measureLatency(PINGS);
      return { resultConnectionType: await insist(), ...found };
    } catch {
      return { resultConnectionType: 'EDGE', ...found, error: 'timeout' };
    } finally {
      clearTimeout(timer);
    }
  }

  function setConnectionType(type: ConnectionType) {
    if (!isQualityClass(type)) throw new Error('connectionType not valid');
    connectionType = type;
  }

  function performFullSpeedTest() {
    results = null;
    failures = 0;
    if (!running) {
      connectionType = '';
      report({ phase: 'running', ...UNMEASURED });
    }
    running ??= measure().then(({ error, ...found }) => {
      running = null;
      results = found;
      connectionType ||= found.resultConnectionType;
      report({ phase: error ?? 'finished', percent: 100 });
      return found.resultConnectionType;
    });
    return running;
  }

  // Who started in a cellar or a train has a better line later, and may not load the page anew for days. A class that no
  // test has found was chosen, and stays.
  app.onEvent('reconnect', async () => {
    const before = connectionType;
    const former = results;
    if (before !== former?.resultConnectionType || before === 'LTE' || callControl.getCallID()) return;
    const test = performFullSpeedTest();
    // A call that begins meanwhile must not overload the line.
    connectionType = before;
    const found = await test;
    if (connectionType !== before) return;
    // Mostly it's a phone that has gone to sleep, which tells nothing of its line.
    if (progress.get().phase === 'timeout') results = former;
    else connectionType = found;
  });

  return {
    qualitySettings,
    progress,
    getConnectionType: () => connectionType,
    setConnectionType,
    getTestResults: () => results,
    performFullSpeedTest,
  };
}
