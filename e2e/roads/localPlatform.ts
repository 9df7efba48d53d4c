import { fork } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync } from 'node:fs';
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

type Order =
  | { media: 'stop' | 'start' | 'cut' | 'pause' | 'restore' }
  | { renewals: 'accept' | 'refuse' | 'overload' }
  | { network: 'cut' | 'restore' }
  | { turn: 'stop' | 'start' }
  | { stun: 'stop' | 'start' };

/** A platform of its own for each test file: it can be broken and mended without disturbing others. */
export async function startPlatform(settings: Record<string, string> = {}) {
  const data = await mkdtemp(join(tmpdir(), 'platform-'));
  let port = '0';
  let process = await start();

  async function start() {
    const child = fork('dist/platform/main.js', {
      // The demo's own people stay away: only those of a test come and go.
      env: {
        ...globalThis.process.env,
        DATA: data,
        PORT: port,
        PACE: '0',
        CONVERT_DEMO: 'false',
        ...settings,
      },
    });
    const [{ ready }] = (await once(child, 'message')) as [{ ready: string }];
    port = new URL(ready).port;
    return child;
  }

  async function end(signal: 'SIGKILL' | 'SIGTERM') {
    const ended = once(process, 'exit');
    process.kill(signal);
    await ended;
  }

  return {
    /** Its folder of records, mails and push messages. */
    data,
    address: `http://127.0.0.1:${port}`,
    async order(order: Order) {
      const done = once(process, 'message');
      process.send(order);
      await done;
    },
    /** In ms. Only Linux tells it so exactly. */
    processorTime() {
      const fields = readFileSync(`/proc/${process.pid}/stat`, 'utf8').split(') ')[1]!.split(' ');
      return (Number(fields[11]) + Number(fields[12])) * 10;
    },
    /** How many files and connections it has open. Only Linux tells it. */
    handles: () => readdirSync(`/proc/${process.pid}/fd`).length,
    /** The newest mail or SMS to this address or number. */
    async mailTo(reader: string) {
      // The first one makes the folder.
      const names = (await readdir(join(data, 'mails')).catch(() => [])).toSorted();
      const mails = await Promise.all(names.map((name) => readFile(join(data, 'mails', name), 'utf8')));
      return mails.findLast((mail) => mail.startsWith(`To: ${reader}\n`)) ?? '';
    },
    kill: () => end('SIGKILL'),
    /** Ends all calls, which a kill doesn't. */
    stop: () => end('SIGTERM'),
    async restart() {
      process = await start();
    },
    async close() {
      if (process.exitCode === null && process.signalCode === null) await end('SIGTERM');
      await rm(data, { recursive: true, force: true });
    },
  };
}

export type LocalPlatform = Awaited<ReturnType<typeof startPlatform>>;
