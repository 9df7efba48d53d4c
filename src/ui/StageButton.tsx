import type { ComponentProps } from 'react';

import { Icon } from './icons/Icon.tsx';
import { useKit } from './kit.ts';

interface StageButtonProps extends ComponentProps<'button'> {
  icon: string;
  /** Its name. Voice glasses press a button by what they see, so there it stands beside the icon. */
  label: string;
  /** One press ends something: on glasses it never gets the focus by itself. */
  isFinal?: boolean;
}

/** A button over a camera's picture. */
export function StageButton({ icon, label, isFinal, className = '', ...props }: StageButtonProps) {
  const { isHmt1 } = useKit();
  return (
    <button
      type="button"
      title={label}
      {...props}
      className={`stage-button ${className}`}
      aria-label={label}
      vuzix-focus="true"
      vuzix-by-step={isFinal ? 'true' : undefined}
    >
      {props['aria-busy'] ? <span className="spinner" /> : <Icon name={icon} size={28} />}
      {isHmt1 && label}
    </button>
  );
}
