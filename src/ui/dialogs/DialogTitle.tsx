import { use, type ReactNode } from 'react';

import { TitleId } from './titleId.ts';

import './dialogTitle.css';

/** The heading of a dialog, which names its window too. */
export function DialogTitle({ children }: { children: ReactNode }) {
  return (
    <h2 id={use(TitleId)} className="dialog-heading">
      {children}
    </h2>
  );
}
