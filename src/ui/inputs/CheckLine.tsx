import { Checkbox } from './Checkbox.tsx';

import './checkLine.css';

interface CheckLineProps {
  label: string;
  checked: boolean;
  disabled?: boolean;
  onChange(checked: boolean): void;
}

/** A box with a tick and its words; the whole line can be pressed. */
export function CheckLine({ onChange, ...box }: CheckLineProps) {
  return (
    <label className="check-line">
      <Checkbox {...box} onChange={({ target }) => onChange(target.checked)} />
      {box.label}
    </label>
  );
}
