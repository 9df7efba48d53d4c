import { HTTPException } from 'hono/http-exception';

import { readWhole } from '../../core/readWhole.ts';

export interface Part {
  name: string;
  /** The name of a file. Other fields have none. */
  filename?: string;
  type: string;
  content: AsyncIterable<Buffer>;
}

const END_OF_HEAD = Buffer.from('\r\n\r\n');
const LARGEST_HEAD = 16 * 1024;
const LARGEST_REST = 512 * 1024 * 1024;

export async function readText(content: AsyncIterable<Buffer>, limit = 64 * 1024): Promise<string> {
  const tooLarge = () => new HTTPException(413, { message: 'TooLarge' });
  return (await readWhole(content, limit, tooLarge)).toString();
}

/** Somebody who is refused halfway hears why only when the rest was taken in; before, they see a broken line. */
async function takeRest(reader: ReadableStreamDefaultReader<Uint8Array>) {
  for (let size = 0; size < LARGEST_REST;) {
    const { value } = await reader.read().catch(() => ({ value: undefined }));
    if (!value) return;
    size += value.length;
  }
}

/** The fields of a form as they arrive, each to be read before the next: a long video never lies in memory. */
export async function* partsOf(request: Request): AsyncGenerator<Part> {
  const [, quoted, plain] =
    /^multipart\/form-data;.*\bboundary=(?:"([^"]+)"|([^;\s]+))/i.exec(
      request.headers.get('Content-Type') ?? '',
    ) ?? [];
  const reader = request.body?.getReader();
  if (!reader || !(quoted || plain)) throw new HTTPException(400, { message: 'InvalidBody' });
  const boundary = Buffer.from(`\r\n--${quoted ?? plain}`);
  // The first boundary has no line before it.
  let arrived = Buffer.from('\r\n');

  async function readOn() {
    // A sender who is gone leaves a form without an end.
    const { value } = await reader!.read().catch(() => ({ value: undefined }));
    if (!value) throw new HTTPException(400, { message: 'InvalidBody' });
    arrived = Buffer.concat([arrived, value]);
  }

  async function* until(mark: Buffer): AsyncGenerator<Buffer> {
    for (;;) {
      const place = arrived.indexOf(mark);
      // The mark itself may have arrived in part.
      const end = place >= 0 ? place : Math.max(0, arrived.length - mark.length + 1);
      const piece = arrived.subarray(0, end);
      arrived = arrived.subarray(place >= 0 ? end + mark.length : end);
      if (piece.length > 0) yield piece;
      if (place >= 0) return;
      await readOn();
    }
  }

  try {
    await readText(until(boundary));
    for (;;) {
      while (arrived.length < 2) await readOn();
      if (arrived.subarray(0, 2).toString() === '--') return;
      const head = await readText(until(END_OF_HEAD), LARGEST_HEAD);
      const field = (pattern: RegExp) => pattern.exec(head)?.[1];
      yield {
        name: field(/[; ]name="([^"]*)"/i) ?? '',
        filename: field(/[; ]filename="([^"]*)"/i)?.replaceAll('%22', '"'),
        type: field(/^content-type: *([^\r\n;]+)/im)?.trim() ?? '',
        content: until(boundary),
      };
    }
  } finally {
    await takeRest(reader);
  }
}
