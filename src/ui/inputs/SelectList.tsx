import Collapse from '@mui/material/Collapse';
import MenuItem from '@mui/material/MenuItem';
import { useId, useState } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { StyledTextField } from './StyledTextField.tsx';

import './selectList.css';

export interface SelectListItem {
  id: string;
  text: string;
}

interface SelectListProps {
  items: readonly SelectListItem[];
  selectedItem: SelectListItem;
  onSelect(item: SelectListItem): void;
  /** A symbol of the icon font. */
  icon?: string;
  dense?: boolean;
  /** A list in the page that folds open, in place of a field with a menu. */
  embed?: boolean;
  /** Leaves out the menu's ticks. */
  disableSelectedItemIcon?: boolean;
}

/** One choice of a few. */
export function SelectList({ embed, ...props }: SelectListProps) {
  return embed ? <FoldingList {...props} /> : <SelectField {...props} />;
}

/** Shows a tick before the chosen item, and as much room before the others. */
function Tick({ shown }: { shown: boolean }) {
  return <span className="select-list-tick">{shown && <Icon name="check" className="color-success" />}</span>;
}

function SelectField(props: SelectListProps) {
  const { items, selectedItem, onSelect, icon, dense, disableSelectedItemIcon } = props;
  const { updateKeyFocus } = useKit();
  return (
    <StyledTextField
      select
      fullWidth
      className={`select-field${dense ? ' is-dense' : ''}`}
      value={selectedItem.id}
      onChange={({ target }) => {
        const chosen = items.find(({ id }) => id === target.value);
        if (chosen) onSelect(chosen);
      }}
      slotProps={{
        input: { startAdornment: icon && <Icon name={icon} className="select-field-icon" /> },
        select: {
          // This also shows a choice that is no longer among the items.
          renderValue: () => selectedItem.text,
          SelectDisplayProps: { 'aria-label': selectedItem.text, 'vuzix-focus': 'true' },
          MenuProps: {
            slotProps: {
              paper: { sx: { backgroundImage: 'none' } },
              transition: { onEntered: updateKeyFocus, onExited: updateKeyFocus },
            },
          },
        },
      }}
    >
      {items.map(({ id, text }) => (
        <MenuItem key={id} value={id} dense={dense} className="select-list-item">
          {!disableSelectedItemIcon && <Tick shown={id === selectedItem.id} />}
          {text}
        </MenuItem>
      ))}
    </StyledTextField>
  );
}

function FoldingList({ items, selectedItem, onSelect, icon, dense }: SelectListProps) {
  const { updateKeyFocus } = useKit();
  const [isOpen, setOpen] = useState(false);
  const listId = useId();
  return (
    <div className={`select-list${dense ? ' is-dense' : ''}`}>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={listId}
        onClick={() => setOpen(!isOpen)}
        vuzix-focus="true"
      >
        {icon && <Icon name={icon} />}
        <span>{selectedItem.text}</span>
        <Icon name={isOpen ? 'expand_less' : 'expand_more'} />
      </button>
      <Collapse
        id={listId}
        in={isOpen}
        timeout="auto"
        unmountOnExit
        onEntered={updateKeyFocus}
        onExited={updateKeyFocus}
      >
        <ul>
          {items.map((item) => (
            <li key={item.id}>
              <button
                type="button"
                aria-pressed={item.id === selectedItem.id}
                onClick={() => onSelect(item)}
                vuzix-focus="true"
              >
                <Tick shown={item.id === selectedItem.id} />
                <span>{item.text}</span>
              </button>
            </li>
          ))}
        </ul>
      </Collapse>
    </div>
  );
}
