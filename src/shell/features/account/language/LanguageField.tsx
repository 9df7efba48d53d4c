import Autocomplete from '@mui/material/Autocomplete';
import InputAdornment from '@mui/material/InputAdornment';

import { LANGUAGES } from '../../../../shared/texts/texts.ts';
import { Flag } from '../../../../ui/icons/Flag.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { findLanguages } from './languages.ts';

import './languageField.css';

interface LanguageFieldProps {
  value: string;
  onChange(code: string): void;
  readOnly: boolean;
  required?: boolean;
  /** What is wrong with the choice. */
  fault: string;
}

/** A language out of many: typing finds it. */
export function LanguageField({ value, onChange, readOnly, required, fault }: LanguageFieldProps) {
  const t = useTexts();
  return (
    <Autocomplete
      options={LANGUAGES}
      getOptionLabel={({ name }) => name}
      getOptionKey={({ code }) => code}
      filterOptions={(_, { inputValue }) => findLanguages(inputValue)}
      value={LANGUAGES.find(({ code }) => code === value) ?? { name: value, code: value }}
      isOptionEqualToValue={(option, { code }) => option.code === code}
      onChange={(_, { code }) => onChange(code)}
      // Here Enter chooses, and must not save the form around it when nothing was found.
      onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      readOnly={readOnly}
      disableClearable
      autoHighlight
      selectOnFocus
      renderOption={({ key, ...option }, { name, code }) => (
        <li key={key} {...option} className={`${option.className} language-option`}>
          <Flag code={code} />
          {name}
        </li>
      )}
      slotProps={{ paper: { sx: { backgroundImage: 'none' } } }}
      renderInput={(input) => (
        <StyledTextField
          {...input}
          label={t('views.profile.label.language')}
          required={required}
          placeholder={t('directive.searchbar.placeholder')}
          error={fault !== ''}
          helperText={fault}
          slotProps={{
            ...input.slotProps,
            input: {
              ...input.slotProps.input,
              startAdornment: (
                <InputAdornment position="start" sx={{ paddingLeft: 1 }}>
                  <Flag code={value} />
                </InputAdornment>
              ),
            },
          }}
        />
      )}
    />
  );
}
