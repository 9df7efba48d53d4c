import { once } from 'node:events';
import { Worker } from 'node:worker_threads';

import { createQueue } from '../limits/queue.ts';
import { MINUTE } from '../time.ts';
import type { PdfBlock, PdfLayout } from './pdfBlocks.ts';

export interface Order {
  title: string;
  blocks: PdfBlock[];
  layout: PdfLayout;
}

/** In characters. To draw so few takes less time than to start a thread for it. */
const DRAWN_AT_ONCE = 2000;
const MOST_WAITING = 100;
const LONGEST = 5 * MINUTE;

const inTurn = createQueue(MOST_WAITING);

const isShort = (blocks: PdfBlock[]) =>
  !blocks.some((block) => typeof block === 'object' && 'pictures' in block) &&
  JSON.stringify(blocks).length <= DRAWN_AT_ONCE;

/** A long text takes seconds, in which calls must go on. */
async function drawBeside(order: Order): Promise<Buffer> {
  const { default: path } = await import('program:./pdfWorker.ts');
  const drawer = new Worker(path, { workerData: order });
  try {
    const [drawn] = (await once(drawer, 'message', { signal: AbortSignal.timeout(LONGEST) })) as [Uint8Array];
    return Buffer.from(drawn);
  } finally {
    await drawer.terminate();
  }
}

/** An A4 document with page numbers, for this caller. The library and its fonts load with the first one. */
export async function pdfOf(
  caller: string,
  title: string,
  blocks: PdfBlock[],
  layout: PdfLayout = {},
): Promise<Buffer> {
  if (!isShort(blocks)) return inTurn(caller, () => drawBeside({ title, blocks, layout }));
  const { drawPdf } = await import('./drawPdf.ts');
  return drawPdf(title, blocks, layout);
}
