import type { WithUploads } from '../../../protocol/bridge.ts';
import { deleteSurely } from '../../../shared/requests/surely.ts';
import type { Widgets } from '../widgets.ts';

/** How a request ended. */
export type Outcome<Response = null> = { response: Response } | { error: unknown };

export async function outcomeOf<Response>(request: Promise<Response>): Promise<Outcome<Response>> {
  try {
    return { response: await request };
  } catch (error) {
    console.error(error);
    return { error };
  }
}

/** Deletes a record. An unsaved edit of it and its uploads go too, since nobody could open them again. */
export async function endRecord(
  { keptWork, restClient }: Pick<Widgets, 'keptWork' | 'restClient'>,
  keptName: string,
  remove: () => Promise<unknown>,
): Promise<void> {
  await deleteSurely(remove);
  const { uploads = '' } = keptWork.find<WithUploads>(keptName) ?? {};
  keptWork.drop(keptName);
  for (const id of uploads.split(' ').filter(Boolean))
    restClient.call('DELETE /api/files/:id', { id }).catch(console.error);
}
