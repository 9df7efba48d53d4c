import type { CSSProperties, ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { buttonTypes, type ButtonType } from './buttonTypes.ts';

import './genericButton.css';

interface GenericButtonProps {
  type?: ButtonType;
  text: string;
  /** A symbol of the icon font, or an element that draws one. */
  icon?: ReactNode;
  onClick(): void;
  disabled?: boolean;
  className?: string;
  style?: CSSProperties;
}

/** A button whose colour tells what kind of action it is. */
export function GenericButton({ type, text, icon, onClick, className = '', ...rest }: GenericButtonProps) {
  const { isHmt1 } = useKit();
  const known = Object.values(buttonTypes).find((name) => name === type) ?? buttonTypes.PRIMARY;
  return (
    <button
      {...rest}
      type="button"
      className={`generic-button ${known}-button ${className}`}
      autoFocus={isHmt1}
      onClick={() => onClick()}
      vuzix-focus="true"
    >
      {typeof icon === 'string' ? <Icon name={icon} /> : icon}
      {text}
    </button>
  );
}
