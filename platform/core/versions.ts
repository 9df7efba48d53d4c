import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

import { Instead } from './api.ts';
import { digest } from './people/secrets.ts';

const versionOf = (record: object) => `"${digest(JSON.stringify(record))}"`;

/** Names the version that somebody reads, perhaps to change it. */
export function nameVersion<Stored extends object>(c: Context, record: Stored): Stored {
  c.header('ETag', versionOf(record));
  return record;
}

/** Refuses a change that was written over another version. Who names none changes whatever is there. */
export function demandVersion(c: Context, record: object): void {
  const version = c.req.header('If-Match');
  if (version && version !== versionOf(record)) throw new HTTPException(412, { message: 'ChangedMeanwhile' });
}

/** Lets browsers keep a long record: whoever asks for it again gets it only when it has changed. */
export function sendOnce<Stored extends object>(c: Context, record: Stored): Stored | Instead {
  const version = versionOf(record);
  c.header('Cache-Control', 'private, no-cache');
  c.header('ETag', version);
  return c.req.header('If-None-Match')?.includes(version) ? new Instead(c.body(null, 304)) : record;
}
