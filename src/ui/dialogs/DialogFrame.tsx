import { use, type ReactNode } from 'react';

import { DialogBar, type DialogBarProps } from './DialogBar.tsx';
import { textId, TitleId } from './titleId.ts';

import './dialogFrame.css';

interface PartProps {
  className?: string;
  /** It is short, and screen readers read it with the title. */
  isText?: boolean;
  children: ReactNode;
}

interface DialogFrameProps extends DialogBarProps, PartProps {
  /** The answers, at the bottom; the main one last. */
  actions?: ReactNode;
}

/** A dialog's title, content and answers. `className` is the content's. */
export function DialogFrame({ actions, className, isText, children, ...bar }: DialogFrameProps) {
  return (
    <>
      <DialogBar {...bar} />
      <DialogContent className={className} isText={isText}>
        {children}
      </DialogContent>
      {actions && <DialogActions>{actions}</DialogActions>}
    </>
  );
}

/** The part that scrolls, so that title and answers stay in sight. */
export function DialogContent({ className = '', isText, children }: PartProps) {
  return (
    <div id={isText ? textId(use(TitleId)) : undefined} className={`dialog-content ${className}`}>
      {children}
    </div>
  );
}

export function DialogActions({ className = '', children }: PartProps) {
  return <div className={`dialog-actions ${className}`}>{children}</div>;
}
