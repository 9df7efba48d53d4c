/*
 * Draws the document ordered through `workerData` and posts its bytes to the parent thread.
 */
import { parentPort, workerData } from 'node:worker_threads';

import { drawPdf } from './drawPdf.ts';
import type { Order } from './pdf.ts';

const { title, blocks, layout } = workerData as Order;

parentPort!.postMessage(await drawPdf(title, blocks, layout));
