import type { ReactNode } from 'react';

import { DialogBar, type DialogBarProps } from './DialogBar.tsx';

import './dialogFrame.css';

interface PartProps {
  className?: string;
  children: ReactNode;
}

interface DialogFrameProps extends DialogBarProps, PartProps {
  /** The answers, at the bottom; the main one last. */
  actions?: ReactNode;
}

/** A dialog's title, content and answers, in either kind of window. `className` is the content's. */
export function DialogFrame({ actions, className, children, ...bar }: DialogFrameProps) {
  return (
    <>
      <DialogBar {...bar} />
      <DialogContent className={className}>{children}</DialogContent>
      {actions && <DialogActions>{actions}</DialogActions>}
    </>
  );
}

/** The part that scrolls, so that title and answers stay in sight. */
export function DialogContent({ className = '', children }: PartProps) {
  return <div className={`dialog-content ${className}`}>{children}</div>;
}

export function DialogActions({ className = '', children }: PartProps) {
  return <div className={`dialog-actions ${className}`}>{children}</div>;
}
