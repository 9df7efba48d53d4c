import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';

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
