import type { MediaFile } from '../../../../protocol/files.ts';
import type { LanguageMap } from '../../../../protocol/products.ts';
import { AvatarDropzone } from '../../../../ui/files/AvatarDropzone.tsx';
import { SelectList } from '../../../../ui/inputs/SelectList.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { useFormLanguage } from '../../editing/formPlace.ts';

const OF_A_PRODUCT = { productId: null };

/** Where the files of products and categories go. */
export const uploadTarget = (server: string) => ({
  url: `${server}/api/files/`,
  additionalMetadata: OF_A_PRODUCT,
});

interface IconDropzoneProps {
  avatar: MediaFile | null;
  onAdd(avatar: MediaFile): void;
  /** False when the icon had to stay. */
  onRemove(): Promise<boolean>;
}

export function IconDropzone({ avatar, onAdd, onRemove }: IconDropzoneProps) {
  const { t, server, notify } = useKit();
  return (
    <div className="product-editor-base-form-left">
      <AvatarDropzone
        {...uploadTarget(server)}
        width={126}
        height={126}
        wantedMimeTypes={['image/svg+xml']}
        inputLabel="SVG"
        avatar={avatar}
        onAdd={onAdd}
        onRemove={async () => (await onRemove()) || notify(t('general.label.error'), 'error')}
      />
    </div>
  );
}

export function LanguageChoice(props: { locales: string[]; chosen: string; onChange(code: string): void }) {
  const t = useTexts();
  useFormLanguage(props.chosen, props.locales, props.onChange);
  const itemOf = (id: string) => ({ id, text: t(`general.language.${id}`) });
  return (
    <SelectList
      icon="translate"
      items={props.locales.map(itemOf)}
      selectedItem={itemOf(props.chosen)}
      onSelect={({ id }) => props.onChange(id)}
    />
  );
}

interface TranslatedFieldProps {
  label: string;
  texts: LanguageMap;
  locale: string;
  onChange(text: string): void;
}

/** One language of a text. */
export function TranslatedField({ label, texts, locale, onChange }: TranslatedFieldProps) {
  return (
    <StyledTextField
      fullWidth
      label={label}
      value={texts[locale] ?? ''}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
