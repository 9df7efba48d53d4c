import { useId, type CSSProperties } from 'react';

import { inkOn } from '../theme/inkOn.ts';

import './colorChoice.css';

interface ColorChoiceProps {
  label: string;
  /** Six hexadecimal digits. One that isn't offered stands before the others. */
  value: string;
  /** Gets them in upper case. */
  onChange(color: string): void;
}

/** A dark, a clear and a pale tone of each hue, and the greys. */
const COLORS = `
  000000 8E1B1B A8500F 8A6D00 2E7D4F 00696E 1D5FA8 5B2D91
  616161 D32F2F EF6C00 FFC107 66BB6A 26A69A 42A5F5 AB47BC
  FFFFFF F8BBD0 FFCC80 FFF59D C5E1A5 B2DFDB BBDEFB D7B8E8`
  .trim()
  .split(/\s+/);

/** One colour out of a box of paints. */
export function ColorChoice({ label, value, onChange }: ColorChoiceProps) {
  const name = useId();
  const chosen = value.toUpperCase();
  const colors = COLORS.includes(chosen) ? COLORS : [chosen, ...COLORS];
  return (
    <fieldset className="color-choice">
      <legend>{label}</legend>
      {colors.map((color) => (
        <input
          key={color}
          type="radio"
          name={name}
          aria-label={`#${color}`}
          title={`#${color}`}
          checked={color === chosen}
          onChange={() => onChange(color)}
          style={{ '--color': `#${color}`, '--ink': inkOn(color) } as CSSProperties}
          vuzix-focus="true"
        />
      ))}
    </fieldset>
  );
}
