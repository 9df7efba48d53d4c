/*
 * Takes in recordings chunk by chunk and hands them to the upload service. A client asks how many
 * chunks already count, posts the rest in order, and then posts once more to have the video made.
 * Headers carry the id, the position and the description, while the body carries bytes alone.
 */
import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import type { ChunkHeaders } from '../../../src/protocol/recordings.ts';
import type { ApiFamily } from '../../core/api.ts';
import { invalidBody, signedIn } from '../../core/request.ts';
import { createRecordingUploads } from './uploads.ts';

const LARGEST_CHUNK = 16 * 1024 * 1024;
const LONGEST_NAME = 255;

const invalid = () => new HTTPException(400, { message: 'InvalidHeader' });

function textIn(c: Context, name: keyof ChunkHeaders): string {
  const text = c.req.header(name);
  if (!text || text.length > LONGEST_NAME) throw invalid();
  return text;
}

/**
 * Text that is no number becomes NaN and ends in a 400, as does a negative number; zero passes,
 * being the first index.
 */
function numberIn(c: Context, name: keyof ChunkHeaders): number {
  const number = Number(textIn(c, name));
  if (!Number.isFinite(number) || number < 0) throw invalid();
  return number;
}

export const recordingUploads: ApiFamily = (route, platform) => {
  const uploads = platform.service(createRecordingUploads);

  route('GET /api/recording/upload/start/:id', (c) => ({
    chunks: uploads.received(signedIn(c, platform), c.req.param('id')),
  }));

  route('POST /api/recording/', { largestBody: LARGEST_CHUNK }, async (c) => {
    const user = signedIn(c, platform);
    // With a chunk count of 3, indexes 0 to 2 append and index 3 closes.
    const [id, index] = [textIn(c, 'x-file-id'), numberIn(c, 'x-start-chunk')];
    // A recorder may deliver an empty slice: the count tells the closing request, not the empty body.
    if (index < numberIn(c, 'x-chunk-length')) {
      const chunk = await c.req.arrayBuffer().catch(() => Promise.reject(invalidBody()));
      // Asks for the sign-in again, as it may have ended while the body was arriving.
      return uploads.append(signedIn(c, platform), id, index, new Uint8Array(chunk));
    }
    return uploads.close(user, id, index, {
      name: textIn(c, 'x-file-name'),
      callID: c.req.header('x-call-id') ?? '',
      length: numberIn(c, 'x-recording-length'),
    });
  });
};
