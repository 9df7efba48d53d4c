import { useValue } from '../../../ui/hooks/useValue.ts';
import { useShell } from '../useShell.ts';

/** The translation of text keys; draws again when the language changes. */
export function useTexts() {
  const { texts } = useShell();
  useValue(texts.language);
  return texts.t;
}
