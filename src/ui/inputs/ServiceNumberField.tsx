import {
  useId,
  useLayoutEffect,
  useRef,
  type ChangeEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type Ref,
} from 'react';

import { caretAfter, digitsOf, inGroups } from '../../shared/rules/serviceNumber.ts';
import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';

import './serviceNumberField.css';

interface Props {
  label: string;
  /** Digits; they are shown in groups. */
  value: string;
  /** The most digits that it takes. */
  length: number;
  onChange?(digits: string): void;
  /** Without `onChange` the field only shows its value, and a click copies it. */
  onClick?(event: MouseEvent<HTMLInputElement>): void;
  onKeyDown?(event: KeyboardEvent<HTMLInputElement>): void;
  suggestions?: string[];
  onForget?(suggestion: string): void;
  /** Stands beside the label. */
  action?: ReactNode;
  autoFocus?: boolean;
  inputClassName?: string;
  inputRef?: Ref<HTMLInputElement>;
}

/** Large digits, for reading aloud and for typing with gloves. */
export function ServiceNumberField(props: Props) {
  const { label, value, length, onChange, onClick, onKeyDown, suggestions = [], onForget, action } = props;
  const id = useId();
  const { t } = useKit();
  const caret = useRef<{ input: HTMLInputElement; position: number }>(null);
  /** The person has typed since they came to the field. */
  const isBegun = useRef(false);

  // The groups move while somebody types in their midst; without this the caret would jump to the end.
  useLayoutEffect(() => {
    const { input, position } = caret.current ?? {};
    caret.current = null;
    if (position !== undefined && input === document.activeElement) {
      input?.setSelectionRange(position, position);
    }
  });

  const type = ({ target: input }: ChangeEvent<HTMLInputElement>) => {
    // There is no room in a whole number: who types there, wherever they pressed, begins the next one.
    const shown = inGroups(value);
    const end = input.selectionStart ?? input.value.length;
    const start = end - (input.value.length - shown.length);
    const isFull = !isBegun.current && value.length === length;
    const isAdded = input.value.slice(0, start) + input.value.slice(end) === shown;
    const next = isFull && isAdded ? digitsOf(input.value.slice(start, end), length) : '';
    isBegun.current = true;
    const digits = next || digitsOf(input.value, length);
    const before = next || input.value.slice(0, end);
    caret.current = { input, position: caretAfter(before, inGroups(digits)) };
    onChange?.(digits);
  };

  const fitting = suggestions.filter((suggestion) => suggestion.includes(value));
  return (
    <div className="number-field">
      <div className="number-field-box">
        <div className="number-field-head">
          <label htmlFor={id}>{label}</label>
          {action}
        </div>
        <input
          id={id}
          ref={props.inputRef}
          className={props.inputClassName}
          type="text"
          inputMode="numeric"
          enterKeyHint="go"
          autoComplete="off"
          autoFocus={props.autoFocus}
          readOnly={!onChange}
          value={inGroups(value)}
          onChange={type}
          onBlur={() => void (isBegun.current = false)}
          onClick={onClick}
          onKeyDown={onKeyDown}
          vuzix-focus="true"
        />
      </div>
      {suggestions.length > 0 && (
        <ul className="number-field-suggestions">
          {fitting.map((suggestion) => (
            <li key={suggestion}>
              <button type="button" onClick={() => onChange?.(suggestion)} vuzix-focus="true">
                {inGroups(suggestion)}
              </button>
              <IconButton
                icon="close"
                label={`${t('general.button.delete')}: ${inGroups(suggestion)}`}
                onClick={() => onForget?.(suggestion)}
              />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
