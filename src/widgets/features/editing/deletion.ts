import type { WithUploads } from '../../../protocol/bridge.ts';
import { statusOf } from '../../app/server/restClient.ts';
import type { Widgets } from '../../app/widgets.ts';

/**
 * Resolves once the record is gone, which it also is when an earlier request has deleted it whose answer was lost. What
 * was begun in it goes too: nobody could open it again.
 */
export async function endRecord(
  { keptWork, restClient }: Pick<Widgets, 'keptWork' | 'restClient'>,
  keptName: string,
  deletion: Promise<unknown>,
): Promise<void> {
  await deletion.catch((error: unknown) => {
    if (statusOf(error) !== 404) throw error;
  });
  const { uploads = '' } = keptWork.find<WithUploads>(keptName) ?? {};
  keptWork.drop(keptName);
  for (const id of uploads.split(' ').filter(Boolean))
    restClient.call('DELETE /api/files/:id', { id }).catch(console.error);
}
