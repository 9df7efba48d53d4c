import { useId } from 'react';

import '../masterdata.css';

interface PickedItemsProps {
  label: string;
  isRequired?: boolean;
  names: readonly string[];
  /** What stands there without a choice. */
  emptyText: string;
  buttonText: string;
  onSelect(): void;
  fault?: string;
}

/** What was ticked, and the way to tick something else. */
export function PickedItems(props: PickedItemsProps) {
  const { label, isRequired, names, emptyText, buttonText, onSelect, fault } = props;
  const id = useId();
  return (
    <fieldset className="picked-items" aria-labelledby={id}>
      <span>
        <span id={id}>
          {label}
          {isRequired && '\u00a0*'}
        </span>
        <span>{names.join(', ') || emptyText}</span>
        {fault && <span className="picked-items-fault">{fault}</span>}
      </span>
      <button type="button" className="bar-button" onClick={onSelect} vuzix-focus="true">
        {buttonText}
      </button>
    </fieldset>
  );
}
