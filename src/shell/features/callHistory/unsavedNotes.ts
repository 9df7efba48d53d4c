import { UNSAVED_NOTES } from '../../../protocol/conference.ts';
import type { Shell } from '../../core/shell.ts';

/** Notes that somebody had begun when their call ended are offered for its record. */
export function watchUnsavedNotes(shell: Shell): void {
  const { app, broadcasts, callControl, keptWork, logger } = shell;
  let isOffering = false;

  async function offer(hasLeft: boolean) {
    await keptWork.ready;
    if (isOffering || callControl.getCallID() || !keptWork.find(UNSAVED_NOTES)) return;
    isOffering = true;
    try {
      const { offerNotes } = await import('./offerNotes.ts');
      await offerNotes(shell, hasLeft);
    } catch (error) {
      // The next line, or the next start, brings the offer again.
      logger.error(error);
    }
    isOffering = false;
  }

  broadcasts.on('callControl:callEnded', () => offer(true));
  app.onEvent('register', () => offer(false));
}
