import { useKit } from '../../../../ui/kit.ts';
import type { TextKey } from '../../../app/translations.ts';
import { useTexts } from '../../../app/useWidgets.ts';

/** The editor's short messages. One that asks for work stays the usual, longer time. */
export function useMessage() {
  const t = useTexts();
  const { notify } = useKit();
  return (key: TextKey, variant: 'success' | 'error', { isLong = false } = {}) =>
    notify(t(key), variant, { edge: 'top', ...(!isLong && { time: 3000 }) });
}
