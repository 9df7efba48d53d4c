import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { REFERENCES, type FieldOptions } from '../../../../protocol/customFields.ts';
import { LANGUAGES } from '../../../../shared/texts.ts';
import { Icon } from '../../../../ui/Icon.tsx';
import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { DateField } from '../../../../ui/inputs/dates/DateField.tsx';
import { StyledTextField } from '../../../../ui/StyledTextField.tsx';
import { useShell } from '../../../core/useShell.ts';
import { useTexts } from '../../../core/useTexts.ts';
import { isoOf } from './dates.ts';
import type { NewField } from './rules.ts';

interface CustomFieldsProps {
  field: Pick<NewField, 'name' | 'options'> & { type: NewField['type'] };
  onChange(changes: Partial<NewField>): void;
  /** The English name is missing. */
  fault?: string;
}

/** The languages that have a name of their own in the texts. */
const NAMED = ['de', 'en', 'fr', 'ru'];

/** Names a field in many languages, and says what it can hold. */
export function CustomFields({ field: { type, name, options }, onChange, fault }: CustomFieldsProps) {
  const { texts } = useShell();
  const t = useTexts();
  const text = (key: string) => t(`views.directive.customFields.${key}`);
  const [language, setLanguage] = useState(() => texts.language.get());
  const languageName = NAMED.includes(language) ? text(`language.${language}`) : '';
  return (
    <>
      <h3>{text(`type.${type}`)}</h3>
      <div className="field-name">
        <StyledTextField
          select
          value={language}
          onChange={({ target }) => setLanguage(target.value)}
          slotProps={{
            select: {
              renderValue: () => language,
              SelectDisplayProps: { 'aria-label': t('feature.title.language_selection') },
            },
          }}
        >
          {LANGUAGES.map(({ code }) => (
            <MenuItem key={code} value={code}>
              {code}
              {name[code] && <Icon name="check" label="✓" />}
            </MenuItem>
          ))}
        </StyledTextField>
        <StyledTextField
          fullWidth
          required
          label={`${text('fieldName')} (${languageName})`}
          value={name[language] ?? ''}
          onChange={({ target }) => onChange({ name: { ...name, [language]: target.value } })}
          error={fault !== undefined}
          helperText={fault}
        />
      </div>
      <Options
        type={type}
        options={options}
        onChange={(changes) => onChange({ options: { ...options, ...changes } })}
      />
    </>
  );
}

interface OptionsProps {
  type: NewField['type'];
  options: FieldOptions;
  onChange(changes: Partial<FieldOptions>): void;
}

const BOUNDS = { minValue: 'minimumValue', maxValue: 'maximumValue' } as const;

function Options({ type, options, onChange }: OptionsProps) {
  const t = useTexts();
  const text = (key: string) => t(`views.directive.customFields.${key}`);
  if (type === 'reference') {
    return (
      <>
        <StyledTextField
          select
          label={text('type.reference.referenceTo')}
          value={options.reference ?? ''}
          onChange={({ target }) => onChange({ reference: REFERENCES.find((one) => one === target.value) })}
        >
          <MenuItem value="teams">Teams</MenuItem>
          <MenuItem value="users">Users</MenuItem>
        </StyledTextField>
        <CheckLine
          label={text('type.reference.multipleValues')}
          checked={options.multipleValues === true}
          onChange={(multipleValues) => onChange({ multipleValues })}
        />
      </>
    );
  }
  const names = ['minValue', 'maxValue'] as const;
  if (type === 'date') {
    return names.map((name) => (
      <DateField
        key={name}
        label={text(BOUNDS[name])}
        withTime
        minutesStep={5}
        value={options[name] ? new Date(options[name]) : null}
        onChange={(date) => onChange({ [name]: date ? isoOf(date) : '' })}
      />
    ));
  }
  if (type !== 'number') return null;
  return names.map((name) => (
    <StyledTextField
      key={name}
      type="number"
      label={text(BOUNDS[name])}
      value={options[name] ?? ''}
      onChange={({ target: { value } }) => onChange({ [name]: value === '' ? '' : Number(value) })}
      slotProps={{ htmlInput: { step: 'any' } }}
    />
  ));
}
