import { HTTPException } from 'hono/http-exception';
import sharp from 'sharp';

import { isPhoto } from '../files/thumbnail.ts';

const SIZE = 150;
const MOST_PIXELS = 4_000_000;

export const ICON_TYPE = 'image/webp';

/** A group's icon, drawn anew from a data address, in base64. Whatever is no picture ends the request. */
export async function iconOf(address: string): Promise<string> {
  const picture = Buffer.from(/^data:image\/[\w+.-]+;base64,(.*)$/.exec(address)?.[1] ?? '', 'base64');
  const icon =
    isPhoto(picture) &&
    (await sharp(picture, { limitInputPixels: MOST_PIXELS })
      .resize(SIZE, SIZE)
      .webp()
      .toBuffer()
      .catch(() => undefined));
  if (!icon) throw new HTTPException(422, { message: 'InvalidIcon' });
  return icon.toString('base64');
}
