import Button, { type ButtonProps } from '@mui/material/Button';
import { styled } from '@mui/material/styles';

import { useKit } from '../kit.ts';

const LargeButton = styled(Button)({
  '&:focus-visible': { outline: '3px solid rgb(var(--primary-color))', outlineOffset: 2 },
  minHeight: 48,
  padding: '8px 20px',
  fontSize: '1rem',
  textTransform: 'none',
  // White is hard to read on the dark theme's bright blue.
  '&.MuiButton-contained.MuiButton-colorPrimary:not(.Mui-disabled)': {
    color: 'rgb(var(--primary-button-font-color))',
  },
});

/** An answer of a dialog: large enough for gloves, and reachable with the keys of the glasses. */
export function DialogButton({ autoFocus, ...props }: ButtonProps) {
  const { isHmt1 } = useKit();
  return <LargeButton disableFocusRipple {...props} autoFocus={isHmt1 || autoFocus} vuzix-focus="true" />;
}
