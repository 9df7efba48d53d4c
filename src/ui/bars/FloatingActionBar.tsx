import { Children, type ReactNode } from 'react';

import './floatingActionBar.css';

interface FloatingActionBarProps {
  left?: ReactNode[];
  right?: ReactNode[];
  position?: 'top' | 'bottom';
}

/** Actions that stay at the edge of the window, in line with the page; between them the page can be used. */
export function FloatingActionBar({ left = [], right = [], position = 'bottom' }: FloatingActionBarProps) {
  if (left.length + right.length === 0) return null;
  return (
    <div className={`floating-action-bar is-at-${position === 'top' ? 'top' : 'bottom'}`}>
      <div className="floating-action-row">
        <div>{Children.toArray(left)}</div>
        <div>{Children.toArray(right)}</div>
      </div>
    </div>
  );
}
