import { useEffect, type ComponentProps } from 'react';

import { useKit } from '../kit.ts';

import '../button.css';
import './dialogButton.css';

const looks = { text: 'is-text', outlined: '', contained: 'is-primary', deletion: 'is-primary is-deletion' };

export interface DialogButtonProps extends ComponentProps<'button'> {
  /** "contained" for the main answer, "deletion" where that deletes, "text" for a way elsewhere; else "outlined". */
  variant?: keyof typeof looks;
  /** One press ends something: on glasses it never gets the focus by itself. */
  isFinal?: boolean;
}

/** An answer of a dialog: large enough for gloves, and reachable with the keys of the glasses. */
export function DialogButton({
  variant = 'outlined',
  className = '',
  autoFocus,
  isFinal = variant === 'deletion',
  ...props
}: DialogButtonProps) {
  const { isHmt1, updateKeyFocus } = useKit();
  useEffect(updateKeyFocus, [updateKeyFocus, props.disabled]);
  return (
    <button
      type="button"
      {...props}
      className={`button dialog-button ${looks[variant]} ${className}`}
      autoFocus={(isHmt1 && !isFinal) || autoFocus}
      vuzix-focus="true"
      vuzix-by-step={isFinal ? 'true' : undefined}
    />
  );
}
