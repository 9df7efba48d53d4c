import { Checkbox } from '../../../../../ui/inputs/Checkbox.tsx';

interface CheckLineProps {
  label: string;
  checked: boolean;
  disabled?: boolean;
  onChange(checked: boolean): void;
}

export function CheckLine({ onChange, ...box }: CheckLineProps) {
  return (
    <label className="cad-check-line">
      <Checkbox {...box} onChange={({ target }) => onChange(target.checked)} />
      {box.label}
    </label>
  );
}
