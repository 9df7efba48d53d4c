import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { REFERENCES, type FieldOptions } from '../../../../protocol/customFields.ts';
import { LANGUAGES } from '../../../../shared/texts/texts.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { DateField } from '../../../../ui/inputs/dates/DateField.tsx';
import { NumberField } from '../../../../ui/inputs/NumberField.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import type { Faults } from '../../../components/records/faults.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { isoOf } from './dates.ts';
import { BOUND_NAMES, type NewField } from './rules.ts';

interface CustomFieldsProps {
  field: Pick<NewField, 'name' | 'options'> & { type: NewField['type'] };
  onChange(changes: Partial<NewField>): void;
  /** What is wrong with the name and the bounds. */
  faults: Faults;
}

/** The languages that have a name in the texts. Others are called as they call themselves. */
const NAMED = ['de', 'en', 'fr', 'ru'];

/** Names a field in many languages, and says what it can hold. */
export function CustomFields({ field: { type, name, options }, onChange, faults }: CustomFieldsProps) {
  const { texts } = useShell();
  const t = useTexts();
  const text = (key: string) => t(`views.directive.customFields.${key}`);
  const [language, setLanguage] = useState(() => texts.language.get());
  const ownName = LANGUAGES.find(({ code }) => code === language)?.name ?? language;
  const languageName = NAMED.includes(language) ? text(`language.${language}`) : ownName;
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
          error={'name' in faults}
          helperText={faults.name}
        />
      </div>
      <Options
        type={type}
        options={options}
        faults={faults}
        onChange={(changes) => onChange({ options: { ...options, ...changes } })}
      />
    </>
  );
}

interface OptionsProps {
  type: NewField['type'];
  options: FieldOptions;
  faults: Faults;
  onChange(changes: Partial<FieldOptions>): void;
}

function Options({ type, options, faults, onChange }: OptionsProps) {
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
  const common = (name: (typeof names)[number]) => ({
    label: t(BOUND_NAMES[name]),
    error: name in faults,
    helperText: faults[name],
  });
  if (type === 'date') {
    return names.map((name) => (
      <DateField
        key={name}
        {...common(name)}
        withTime
        minutesStep={5}
        value={options[name] ? new Date(options[name]) : null}
        onChange={(date) => onChange({ [name]: date ? isoOf(date) : '' })}
      />
    ));
  }
  if (type !== 'number') return null;
  return names.map((name) => (
    <NumberField
      key={name}
      {...common(name)}
      value={options[name]}
      onChange={(bound) => onChange({ [name]: bound ?? '' })}
    />
  ));
}
