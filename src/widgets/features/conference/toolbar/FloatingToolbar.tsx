import type { ReactNode } from 'react';

import './toolbar.css';

interface FloatingToolbarProps {
  position: 'top-left' | 'top-right' | 'bottom-center';
  className?: string;
  children: ReactNode;
}

/** A row of buttons over the picture. */
export function FloatingToolbar({ position, className = '', children }: FloatingToolbarProps) {
  return <div className={`floating-toolbar position-${position} ${className}`}>{children}</div>;
}
