import type { SelectProps } from '@mui/material/Select';
import { styled } from '@mui/material/styles';
import TextField, { type TextFieldProps } from '@mui/material/TextField';

import './fieldLabel.css';

const Field = styled(TextField)(({ theme }) => ({
  '&:has(.Mui-disabled)': { opacity: 0.42 },
  // Dimmed once, as a whole.
  '& :is(.MuiInputLabel-root, .MuiInputBase-input).Mui-disabled': {
    color: theme.palette.text.primary,
    WebkitTextFillColor: 'currentcolor',
  },
  '& .MuiInputBase-input::placeholder': { color: 'var(--muted)', opacity: 1 },
  '& .MuiInputLabel-root.Mui-focused:not(.Mui-error)': { color: theme.palette.text.primary },
  // The dark theme's red is meant for areas, and too dark for words.
  '& :is(.MuiFormLabel-root, .MuiFormHelperText-root).Mui-error': { color: 'rgb(var(--color-error))' },
  '& .MuiOutlinedInput-root': {
    borderRadius: theme.shape.borderRadius,
    backgroundColor: 'rgb(var(--background-content))',
  },
  '& .MuiOutlinedInput-notchedOutline': {
    borderWidth: 'var(--default-border-width)',
    borderColor: 'var(--field-line)',
    transition: 'border-color var(--default-transition-time) var(--default-transition-function)',
  },
  '& .MuiOutlinedInput-root:not(.Mui-disabled):not(.Mui-error):hover .MuiOutlinedInput-notchedOutline, & .MuiOutlinedInput-root.Mui-focused:not(.Mui-error) .MuiOutlinedInput-notchedOutline':
    { borderColor: theme.palette.text.primary },
})) as typeof TextField;

const marked = { 'vuzix-focus': 'true' } as const;

const markedSelect = (props: SelectProps = {}) => ({
  ...props,
  SelectDisplayProps: { ...marked, ...props.SelectDisplayProps },
});

/** Whoever copies a password, a name or an address takes a blank along, which nobody sees. */
const withoutPastedBlanks =
  (onChange: NonNullable<TextFieldProps['onChange']>): TextFieldProps['onChange'] =>
  (event) => {
    const { target, nativeEvent } = event;
    if ((nativeEvent as InputEvent).inputType === 'insertFromPaste') target.value = target.value.trim();
    onChange(event);
  };

/** The text field of both apps; takes everything that the control kit's own takes. */
export function StyledTextField(props: TextFieldProps) {
  const { className = '', variant = 'outlined', slotProps, onChange, ...others } = props;
  const isLine = !others.multiline && !others.select;
  return (
    <Field
      className={`textfield-component ${className}`}
      variant={variant}
      slotProps={{
        ...slotProps,
        // A choice hides its `input`: what it shows is marked.
        ...(others.select
          ? { select: markedSelect(slotProps?.select as SelectProps) }
          : { htmlInput: { ...marked, ...slotProps?.htmlInput } }),
      }}
      onChange={onChange && isLine ? withoutPastedBlanks(onChange) : onChange}
      {...(others as object)}
    />
  );
}
