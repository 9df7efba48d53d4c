/*
 * Runs one conversion in a forked process and settles a promise with its result or a
 * ConversionError. The job goes over the message channel and the model's bytes over standard
 * input, while progress messages come back to the caller's report. A result, a failure, the time
 * limit, an abort and a crash all lead to one function, which also kills the process.
 */
import { fork } from 'node:child_process';
import { pipeline } from 'node:stream/promises';

import workerPath from 'program:./worker.ts';

import { MINUTE } from '../../../core/time.ts';
import {
  ConversionError,
  type Converted,
  type Job,
  type Reason,
  type Report,
  type WorkerMessage,
} from './job.ts';

const LIMITS = { time: 5 * MINUTE, megabytes: 3072 };

interface Watch {
  report: Report;
  signal: AbortSignal;
}

/** Converts in a process of its own, which may crash or run out of memory without harm to the platform. */
export function convertInWorker(
  job: Job,
  content: AsyncIterable<Uint8Array>,
  { report, signal }: Watch,
  limits = LIMITS,
) {
  return new Promise<Converted>((resolve, reject) => {
    const worker = fork(workerPath, {
      execArgv: [`--max-old-space-size=${limits.megabytes}`],
      serialization: 'advanced',
      stdio: ['pipe', 'ignore', 'ignore', 'ipc'],
      killSignal: 'SIGKILL',
      signal,
    });

    // May run more than once: the kill itself brings an 'exit' event, whose 'crashed' then finds
    // the promise settled and changes nothing.
    function end(outcome: Converted | Reason) {
      clearTimeout(timer);
      worker.kill('SIGKILL');
      if (typeof outcome === 'string') reject(new ConversionError(outcome));
      else resolve(outcome);
    }

    const timer = setTimeout(() => end('tooSlow'), limits.time);
    // An abort through the signal arrives here too, and so rejects as 'crashed'.
    worker.on('error', () => end('crashed'));
    worker.on('exit', () => end('crashed'));
    worker.on('message', (message: WorkerMessage) => {
      if ('progress' in message) report(message.progress);
      else end('converted' in message ? message.converted : message.failure);
    });
    worker.send(job);
    if (worker.stdin) pipeline(content, worker.stdin).catch(() => end('crashed'));
  });
}
