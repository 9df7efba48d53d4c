import {
  LONGEST_LANGUAGE_TITLE,
  PRIVACY_TAGS,
  type ContentTemplate,
  type LanguageContent,
} from '../../../../protocol/contentManagement.ts';
import { LANGUAGE_CODES } from '../../../../shared/texts/texts.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { addTemplateTag, removeTemplateTag, supportedLanguages } from '../templateRules.ts';

const BOXES = [
  [PRIVACY_TAGS.included, 'include-in-privacy-info'],
  [PRIVACY_TAGS.narrowOnly, 'include-in-privacy-info-mobile'],
  [PRIVACY_TAGS.alwaysOpen, 'always-open-on-mobile-devices'],
  [PRIVACY_TAGS.hololens, 'hololens'],
] as const;

interface TemplateGeneralOptionsProps {
  template: ContentTemplate;
  tags: string[];
  edited: LanguageContent;
  onTags(tags: string[]): void;
  onLanguage(code: string): void;
  onTitle(title: string): void;
}

/** The privacy tags, the language to edit, and its title. */
export function TemplateGeneralOptions(props: TemplateGeneralOptionsProps) {
  const { template, tags, edited, onTags, onLanguage, onTitle } = props;
  const t = useTexts();
  const text = (key: string) => t(`contentmanagement.detail.${key}`) || 'not found';
  const nameOf = (code: string) => t(`general.language.${code}`);
  const has = (tag: string) => tags.includes(tag);

  return (
    <>
      <section className="contentmanagement-tags">
        <h2>{text('generaloptions')}</h2>
        {BOXES.map(([tag, key]) => (
          // oxlint-disable-next-line jsx-a11y/label-has-associated-control -- the kit's box is an input
          <label key={tag}>
            <Checkbox
              label={text(key)}
              checked={has(tag)}
              disabled={tag !== PRIVACY_TAGS.included && !has(PRIVACY_TAGS.included)}
              onChange={() => onTags((has(tag) ? removeTemplateTag : addTemplateTag)(tags, tag))}
            />
            {text(key)}
          </label>
        ))}
      </section>

      <h2>{text('lan-specific-options')}</h2>
      <div className="contentmanagement-notice">
        <Icon name="info" className="color-primary" />
        <div>
          <b>Information</b>
          <p>{t('contentmanagement.detail.infotext')}</p>
          <p>{text('supported-languages') + supportedLanguages(template).map(nameOf).join(', ')}</p>
        </div>
      </div>
      <Choice
        label={text('select-language')}
        icon="translate"
        options={LANGUAGE_CODES.map((value) => ({ value, text: nameOf(value), id: `language_${value}` }))}
        value={edited.language}
        onChange={onLanguage}
      />
      <StyledTextField
        id="name"
        fullWidth
        label={t('contentmanagement.detail.language-specific-title')}
        value={edited.title}
        slotProps={{ htmlInput: { maxLength: LONGEST_LANGUAGE_TITLE } }}
        onChange={({ target }) => onTitle(target.value)}
      />
    </>
  );
}
