import { usePartsAhead } from '../../ui/lazyPart.tsx';
import { ask, Confirm } from '../core/overlays/question.ts';
import { useShell } from '../core/useShell.ts';
import { isUnfinished, leave } from './leave.ts';

/**
 * Ends the sign-in that somebody leaves knowingly, and with it what they have begun here. Asks first, unless they are
 * sure and nothing would be lost. Returns whether they left.
 */
export function useSignOut(): (options?: { isSure?: boolean }) => Promise<boolean> {
  const shell = useShell();
  const { dialogs, logger, texts } = shell;
  // Whoever wants to leave on a dead line must not wait for the question.
  usePartsAhead(Confirm);
  return async ({ isSure = false } = {}) => {
    const isCostly = await isUnfinished(shell);
    if (!isSure || isCostly) {
      try {
        await ask(
          dialogs,
          {
            title: texts.t('views.shell.button.logout'),
            text: texts.t(`views.shell.confirm.logout.${isCostly ? 'unfinished' : 'text'}`),
            ok: texts.t('views.shell.confirm.logout.ok'),
            cancel: texts.t('general.button.cancel'),
          },
          { multiple: isSure },
        );
      } catch (reason) {
        // Nobody is kept signed in because the question could not be shown.
        if (!(reason instanceof Error)) return false;
        logger.error('Error translating dialog', reason);
      }
    }
    await leave(shell);
    return true;
  };
}
