import { useRemoval } from '../../components/records/useRemoval.ts';
import { useTexts } from '../../core/texts/useTexts.ts';

export function useMasterdataRemoval(load: () => Promise<unknown>) {
  const remove = useRemoval(load);
  const t = useTexts();
  return (text: string, task: () => Promise<unknown>) =>
    remove(
      {
        title: t('general.button.delete'),
        text,
        ok: t('general.button.delete'),
        cancel: t('general.button.cancel'),
      },
      task,
    );
}
