import { saveByLink } from '../../../shared/links/saveByLink.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import type { Logger } from '../reports/logger.ts';
import type { SavingNeeds } from './saveFile.ts';

/** Puts a file on the device, and says so when that fails. */
export async function saveAndTell(
  content: Blob,
  name: string,
  needs: SavingNeeds & { logger: Pick<Logger, 'error'> },
): Promise<void> {
  // A browser's download waits for no further code, which a bad line may keep back.
  if (!needs.host.files) return saveByLink(content, name);
  try {
    const { saveFile } = await loadCode(() => import('./saveFile.ts'));
    await saveFile(content, name, false, needs);
  } catch (error) {
    needs.logger.error(error);
    needs.toast.show({ text: 'general.label.error', type: 'error' });
  }
}
