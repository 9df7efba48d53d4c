import { Checkbox } from '../../../ui/inputs/Checkbox.tsx';

import './checkField.css';

interface CheckFieldProps {
  label: string;
  checked: boolean;
  onChange(isChecked: boolean): void;
}

/** A box with its words beside it. */
export function CheckField({ label, checked, onChange }: CheckFieldProps) {
  return (
    <label className="check-field">
      <Checkbox label={label} checked={checked} onChange={({ target }) => onChange(target.checked)} />
      {label}
    </label>
  );
}
