import { Icon } from '../icons/Icon.tsx';

import './toggle.css';

interface ToggleProps {
  value: boolean;
  onChange(value: boolean): void;
  label: string;
  /** Shows the state once more, before the label. */
  icon?: string;
  /** A line below the label, cut where it is too long. */
  detail?: string;
  /** Shows the opposite of the value: "mute" as "sound". */
  negate?: boolean;
  disabled?: boolean;
}

/** A switch with its label; the whole row can be pressed. */
export function Toggle({ value, onChange, label, icon, detail, negate = false, disabled }: ToggleProps) {
  return (
    <button
      type="button"
      role="switch"
      className="toggle"
      aria-checked={value !== negate}
      disabled={disabled}
      onClick={() => onChange(!value)}
      vuzix-focus="true"
    >
      <span className="toggle-box" />
      {icon && <Icon name={icon} />}
      <span className="toggle-words">
        {label}
        {detail && <small title={detail}>{detail}</small>}
      </span>
    </button>
  );
}
