import type { TextFieldProps } from '@mui/material/TextField';

import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';

const LONGEST = 500;

type DescriptionFieldProps = Pick<TextFieldProps, 'label' | 'name' | 'onChange' | 'error' | 'helperText'> & {
  value: string;
};

/** A few lines, whose letters are counted. */
export const DescriptionField = ({ helperText, ...field }: DescriptionFieldProps) => (
  <StyledTextField
    {...field}
    required
    multiline
    rows={5}
    helperText={helperText ?? `${field.value.length} / ${LONGEST}`}
    slotProps={{ htmlInput: { maxLength: LONGEST } }}
  />
);
