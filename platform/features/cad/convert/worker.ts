/*
 * Waits for one job message, reads the model from standard input to its end, converts it, and
 * sends back progress and then either the result or the reason of a failure.
 */
import { buffer } from 'node:stream/consumers';

import { CONVERTING_STATES } from '../../../../src/protocol/cadModels.ts';
import { convert } from './convert.ts';
import { ConversionError, type Job, type Progress, type WorkerMessage } from './job.ts';

/** In ms, between two reports of the same state. */
const REPORT_PAUSE = 500;

const send = (message: WorkerMessage) => process.send?.(message);

/**
 * NaN equals nothing, itself included, so the first report is never held back.
 */
let last = { state: NaN, time: 0 };
function report(progress: Progress) {
  if (progress.state === last.state && Date.now() - last.time < REPORT_PAUSE) return;
  last = { state: progress.state, time: Date.now() };
  send({ progress });
}

// Once the parent is gone nobody can receive the result, so the process ends itself.
process.once('disconnect', () => process.exit());
process.once('message', async (job: Job) => {
  try {
    report({ state: CONVERTING_STATES.READING });
    send({ converted: await convert(job, await buffer(process.stdin), report) });
  } catch (error) {
    send({ failure: error instanceof ConversionError ? error.reason : 'crashed' });
  }
});
