import { UNSAVED_NOTES } from '../../../protocol/conference.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import type { Shell } from '../../core/shell.ts';

/** Notes that somebody had begun when their call ended are offered for its record. */
export function watchUnsavedNotes(shell: Shell): void {
  const { broadcasts, callControl, keptWork, line, logger } = shell;
  let isOffering = false;

  async function offer(hasLeft: boolean) {
    await keptWork.ready;
    if (isOffering) return;
    isOffering = true;
    const offered = new Set<string>();
    /** Another call may have come and gone while the person was asked. */
    const next = () =>
      callControl.getCallID()
        ? undefined
        : keptWork.names().find((name) => name.startsWith(UNSAVED_NOTES) && !offered.has(name));
    for (let name = next(); name !== undefined; name = next()) {
      offered.add(name);
      try {
        const { offerNotes } = await loadCode(() => import('./offerNotes.ts'));
        await offerNotes(shell.ofSignIn(), name, hasLeft);
      } catch (error) {
        // The next line, or the next start, brings the offer again.
        logger.error(error);
      }
    }
    isOffering = false;
  }

  broadcasts.on('callControl:callEnded', () => offer(true));
  line.onBack(() => offer(false));
}
