import { RichTextEditor } from '../../../../ui/editor/RichTextEditor.tsx';
import { useWidgets } from '../../../app/useWidgets.ts';
import type { TranslatedFieldProps } from '../editing/fields.tsx';
import { withLineBreaks } from '../editing/texts.ts';

/** One language of a formatted text. While that is empty, the editor shows what readers get in its place. */
export function TranslatedEditor({ label, texts, locale, onChange }: TranslatedFieldProps) {
  const { getTranslation } = useWidgets().translationService;
  return (
    <RichTextEditor
      placeholder={label}
      instead={texts[locale] ? '' : getTranslation(texts)}
      value={withLineBreaks(texts[locale])}
      onChange={onChange}
    />
  );
}
