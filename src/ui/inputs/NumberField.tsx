import type { TextFieldProps } from '@mui/material/TextField';

import { StyledTextField } from './StyledTextField.tsx';

type NumberFieldProps = Omit<TextFieldProps, 'onChange' | 'slotProps' | 'type'> & {
  /** Null when the field was emptied; `NaN` while what is typed is no number yet, which must not pass for an empty field. */
  onChange(value: number | null): void;
};

export function NumberField({ value, onChange, ...props }: NumberFieldProps) {
  return (
    <StyledTextField
      {...props}
      type="number"
      value={Number.isNaN(value) ? '' : (value ?? '')}
      onChange={({ target: { validity, value } }) =>
        onChange(validity?.badInput ? Number.NaN : value === '' ? null : Number(value))
      }
      // Turned over a number that was just typed, the wheel would change it in place of scrolling.
      onWheel={({ target }) => (target as HTMLElement).blur()}
      slotProps={{ htmlInput: { step: 'any' } }}
    />
  );
}
