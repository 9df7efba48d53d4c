import { open } from 'node:fs/promises';

import sharp from 'sharp';

import { createQueue } from '../../core/limits/queue.ts';

const SIZE = 480;
/** What the cameras of phones make. */
const MOST_PIXELS = 64_000_000;
const MOST_SECONDS = 3;
const MOST_WAITING = 50;

/** How JPEG, PNG, GIF and WebP begin, in hex. Anything else may be a drawing that takes minutes, whatever its name. */
const PHOTO = /^(ffd8ff|89504e470d0a1a0a|47494638|52494646.{8}57454250)/;

/** Thumbnails are made a few at a time: they need the threads that also read the pages and check passwords. */
const inTurn = createQueue(MOST_WAITING);

export const isPhoto = (content: Buffer) => PHOTO.test(content.toString('hex', 0, 12));

async function startOf(path: string) {
  const file = await open(path);
  const { buffer } = await file.read(Buffer.alloc(12)).finally(() => file.close());
  return buffer;
}

/** A small WebP of the picture, unless it is none or would take too much. */
export async function thumbnailOf(path: string, owner: string): Promise<Buffer | undefined> {
  if (!isPhoto(await startOf(path))) return undefined;
  const shrink = () =>
    sharp(path, { limitInputPixels: MOST_PIXELS })
      .timeout({ seconds: MOST_SECONDS })
      .rotate()
      .resize({ width: SIZE, height: SIZE, fit: 'inside', withoutEnlargement: true })
      .webp()
      .toBuffer();
  return inTurn(owner, shrink).catch(() => undefined);
}
