import './toggle.css';

interface ToggleProps {
  value: boolean;
  onChange(value: boolean): void;
  label: string;
  /** Shows the opposite of the value: "mute" as "sound". */
  negate?: boolean;
  disabled?: boolean;
}

/** A switch with its label; the whole row can be pressed. */
export function Toggle({ value, onChange, label, negate = false, disabled }: ToggleProps) {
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
      <span>{label}</span>
    </button>
  );
}
