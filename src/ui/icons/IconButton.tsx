import type { ComponentProps } from 'react';

import { useKit } from '../kit.ts';
import { Icon } from './Icon.tsx';

import './iconButton.css';

interface IconButtonProps extends ComponentProps<'button'> {
  icon: string;
  /** Its name. Voice glasses press a button by what they see, so there it stands beside the icon. */
  label: string;
  /** In px; 24 unless told. */
  iconSize?: number;
}

/** A button that is only a picture. */
export function IconButton({
  icon,
  label,
  title = label,
  iconSize,
  className = '',
  ...props
}: IconButtonProps) {
  const { isHmt1 } = useKit();
  return (
    <button
      type="button"
      {...props}
      className={`icon-button ${isHmt1 ? 'has-words' : ''} ${className}`}
      aria-label={label}
      title={title}
      vuzix-focus="true"
    >
      <Icon name={icon} size={iconSize} />
      {isHmt1 && <span>{label}</span>}
    </button>
  );
}
