import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../../core/shell.ts';

/** Keeps the files of the embedded screens, which can't reach the phone's storage. */
export function saveForWidgets(shell: Shell): void {
  shell.rcMessenger.on('file:save', async ({ content, name }) => {
    try {
      const { saveFile } = await loadCode(() => import('../../core/files/saveFile.ts'));
      await saveFile(content, name, false, shell);
    } catch (error) {
      shell.logger.error(error);
      shell.toast.show({ text: 'general.label.error', type: 'error' });
    }
  });
}
