import type { ComponentProps, ReactNode } from 'react';

import { ConferenceIcon } from './ConferenceIcon.tsx';

import './sidePanel.css';

/** The bar at the bottom of a drawer's panel. */
export function PanelActions({ isStacked, children }: { isStacked?: boolean; children: ReactNode }) {
  return (
    <div className="additional-actions-wrapper">
      <div className={`additional-actions ${isStacked ? 'is-stacked' : ''}`}>{children}</div>
    </div>
  );
}

interface PanelActionProps extends ComponentProps<'button'> {
  icon: string;
  label: string;
  isPrimary?: boolean;
}

export function PanelAction({ icon, label, isPrimary, ...props }: PanelActionProps) {
  return (
    <button
      type="button"
      {...props}
      className={`button ${isPrimary ? 'is-primary' : ''}`}
      aria-label={label}
      title={label}
      vuzix-focus="true"
    >
      <ConferenceIcon value={icon} />
    </button>
  );
}
