/*
 * Runs in the thread that `drawBeside` starts: draws the order it was given and posts back the
 * bytes, its only message.
 */
import { parentPort, workerData } from 'node:worker_threads';

import { drawPdf } from './drawPdf.ts';
import type { Order } from './pdf.ts';

const { title, blocks, layout } = workerData as Order;

// oxlint-disable-next-line unicorn/require-post-message-target-origin -- a thread has none
parentPort!.postMessage(await drawPdf(title, blocks, layout));
