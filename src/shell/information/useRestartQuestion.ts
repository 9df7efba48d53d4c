import { useShell } from '../core/useShell.ts';
import Confirm from '../frame/Confirm.tsx';

/** Asks whether the app may start again; true when it may. */
export function useRestartQuestion() {
  const { dialogs, texts } = useShell();
  const { t } = texts;
  return (text = 'dialog.infocenter.reloadDialog.textContent'): Promise<boolean> => {
    const question = {
      title: t('dialog.infocenter.reloadDialog.title'),
      text: t(text),
      ok: t('dialog.infocenter.reloadDialog.button.reloadApplication'),
      cancel: t('general.button.cancel'),
    };
    return dialogs.show<void>(Confirm, question, { multiple: true }).then(
      () => true,
      () => false,
    );
  };
}
