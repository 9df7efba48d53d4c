import type { WithUploads } from '../../protocol/bridge.ts';
import type { Http } from '../core/server/http.ts';

/** In ms. */
const PATIENCE = 2000;

/** Deletes what was uploaded for work that is given up: nothing else names it. */
export async function dropUploads(http: Pick<Http, 'call'>, works: Partial<WithUploads>[]): Promise<void> {
  // A set, because this tab's work comes twice: also from the device.
  const ids = new Set(works.flatMap(({ uploads = '' }) => uploads.split(' ')));
  const deletions = [...ids]
    .filter(Boolean)
    .map((id) => http.call('DELETE /api/files/:id', { id, keepalive: true, timeout: PATIENCE }));
  await Promise.allSettled(deletions);
}
