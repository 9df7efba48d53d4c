import type { ChangeEventHandler } from 'react';

import './checkbox.css';

interface CheckboxProps {
  checked: boolean;
  /** Left out where the row around the box answers to the click. */
  onChange?: ChangeEventHandler<HTMLInputElement>;
  /** Read aloud. */
  label: string;
  /** Some, but not all, of what the box stands for. */
  indeterminate?: boolean;
  disabled?: boolean;
  /** -1 where other keys than Tab lead to it. */
  tabIndex?: number;
  onFocus?(): void;
}

const ignore = () => {};

/** A box with a tick, with room for a finger around it. */
export function Checkbox({ label, indeterminate = false, onChange = ignore, ...props }: CheckboxProps) {
  return (
    <input
      {...props}
      ref={(box) => {
        if (box) box.indeterminate = indeterminate;
      }}
      type="checkbox"
      className="checkbox"
      aria-label={label}
      onChange={onChange}
      vuzix-focus="true"
    />
  );
}
