import { use, type ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';
import { wayOut } from './leaveDialog.ts';
import { TitleId } from './titleId.ts';

import './dialogFrame.css';

export interface DialogBarProps {
  title: ReactNode;
  icon?: string;
  /** Buttons beside the way out. */
  tools?: ReactNode;
  /** Without it only an answer ends the dialog. */
  onClose?(): void;
}

/** The top of a dialog: its title, which names the window too, and the way out. */
export function DialogBar({
  title,
  icon,
  tools,
  onClose,
  className = '',
}: DialogBarProps & { className?: string }) {
  const { t, isHmt1 } = useKit();
  return (
    <header className={`dialog-bar ${className}`}>
      <h2 id={use(TitleId)} className="dialog-heading">
        {icon && <Icon name={icon} />}
        {title}
      </h2>
      {tools}
      {onClose && (
        <IconButton
          icon="navigation:close"
          label={t('general.button.close')}
          className="close-button"
          autoFocus={isHmt1}
          onClick={() => onClose()}
          {...wayOut}
        />
      )}
    </header>
  );
}
