import { useValue } from '../../../ui/hooks/useValue.ts';
import { useShell } from '../useShell.ts';

/** The translation of text keys; draws again when other texts come. */
export function useTexts() {
  const { texts } = useShell();
  useValue(texts.table);
  return texts.t;
}
