import { isAgreed } from '../../core/overlays/question.ts';
import { useShell } from '../../core/useShell.ts';

/** Asks whether the app may start again; true when it may. */
export function useRestartQuestion() {
  const { dialogs, texts } = useShell();
  const { t } = texts;
  return (text = 'dialog.infocenter.reloadDialog.textContent') =>
    isAgreed(dialogs, {
      title: t('dialog.infocenter.reloadDialog.title'),
      text: t(text),
      ok: t('dialog.infocenter.reloadDialog.button.reloadApplication'),
      cancel: t('general.button.cancel'),
    });
}
