import type { RestClient } from './restClient.ts';

/** What an upload says of the kind of record that it is for. */
export type FileMark = 'instructionId' | 'trainingId' | 'productId' | 'scheduledCallId';

/**
 * Deletes a file that a stored record has named until now. Its last author may have put in any file, also one that
 * somebody keeps for themselves: only what was uploaded for such a record goes.
 */
export async function deleteReplaced(
  { call }: Pick<RestClient, 'call'>,
  id: string,
  mark: FileMark,
): Promise<void> {
  const { metadata } = await call('GET /api/files/info/:id', { id });
  if (metadata && mark in metadata) await call('DELETE /api/files/:id', { id });
}
