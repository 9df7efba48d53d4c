import { useId, type ComponentProps } from 'react';

import { Icon } from '../icons/Icon.tsx';

import './choice.css';

interface ChoiceProps<Value extends string> extends Pick<
  ComponentProps<'select'>,
  'autoFocus' | 'disabled' | 'aria-invalid'
> {
  label: string;
  /** Something beside it shows the label already. */
  hidesLabel?: boolean;
  icon?: string;
  options: readonly { value: Value; text: string; disabled?: boolean; id?: string }[];
  value: Value;
  onChange(value: Value): void;
}

/** One out of a few. It opens the device's own list: the largest touch areas on phones, and no weight on the first page. */
export function Choice<Value extends string>({
  label,
  hidesLabel,
  icon,
  options,
  onChange,
  ...select
}: ChoiceProps<Value>) {
  const id = useId();
  const choose = (value: string) => {
    const option = options.find((one) => one.value === value);
    if (option) onChange(option.value);
  };
  return (
    <div className="choice">
      {!hidesLabel && <label htmlFor={id}>{label}</label>}
      {icon && <Icon name={icon} className="choice-icon" />}
      <select
        {...select}
        id={id}
        aria-label={hidesLabel ? label : undefined}
        onChange={({ target }) => choose(target.value)}
        vuzix-focus="true"
      >
        {options.map(({ text, ...option }) => (
          <option key={option.value} {...option}>
            {text}
          </option>
        ))}
      </select>
      <Icon name="arrow_drop_down" className="choice-arrow" />
    </div>
  );
}
