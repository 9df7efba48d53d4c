import { saveAndTell } from '../../core/files/saveAndTell.ts';
import type { Shell } from '../../core/shell.ts';

/** Keeps the files of the embedded screens, which can't reach the phone's storage. */
export function saveForWidgets(shell: Shell): void {
  shell.rcMessenger.on('file:save', ({ content, name }) => void saveAndTell(content, name, shell));
}
