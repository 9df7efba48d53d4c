import type { FileMark } from '../../protocol/files.ts';
import type { Call } from './rest.ts';

/**
 * Deletes a file that a stored record has named until now. Its last author may have put in any file, also one that
 * somebody keeps for themselves: only what was uploaded for such a record goes.
 */
export async function deleteReplaced(
  { call }: { call: Call<object> },
  id: string,
  mark: FileMark,
): Promise<void> {
  const { metadata } = await call('GET /api/files/info/:id', { id });
  if (metadata && mark in metadata) await call('DELETE /api/files/:id', { id });
}
