import { ask } from '../../core/overlays/question.ts';
import { useShell } from '../../core/useShell.ts';

/** Signs out when the person confirms it. */
export function useSignOut(): () => void {
  const { auth, dialogs, logger, texts } = useShell();
  return () => {
    const question = ask(dialogs, {
      title: texts.t('views.shell.button.logout'),
      text: texts.t('views.shell.confirm.logout.text'),
      ok: texts.t('views.shell.confirm.logout.ok'),
      cancel: texts.t('general.button.cancel'),
    });
    question.then(
      () => auth.logout(),
      (reason) => {
        // Nobody is kept signed in because the question could not be shown.
        if (!(reason instanceof Error)) return;
        logger.error('Error translating dialog', reason);
        return auth.logout();
      },
    );
  };
}
