import ListSubheader from '@mui/material/ListSubheader';
import MenuItem from '@mui/material/MenuItem';

import { Checkbox } from '../../../ui/inputs/Checkbox.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';

interface SelectSeveralProps {
  label: string;
  /** Stands above the items. */
  group?: string;
  items: readonly { id: string; text: string }[];
  /** Ids. Those that aren't offered stay chosen. */
  chosen: readonly string[];
  onChange(chosen: string[]): void;
  fault?: string;
}

/** A field with a list that stays open while several of its items are ticked. */
export function SelectSeveral({ label, group, items, chosen, onChange, fault }: SelectSeveralProps) {
  const isOffered = (id: string) => items.some((item) => item.id === id);
  return (
    <StyledTextField
      select
      fullWidth
      label={label}
      value={chosen.filter(isOffered)}
      onChange={({ target }) =>
        onChange([...chosen.filter((id) => !isOffered(id)), ...(target.value as unknown as string[])])
      }
      error={fault !== undefined}
      helperText={fault}
      slotProps={{
        select: {
          multiple: true,
          renderValue: () =>
            items
              .filter(({ id }) => chosen.includes(id))
              .map(({ text }) => text)
              .join(', '),
        },
      }}
    >
      {group && <ListSubheader role="presentation">{group}</ListSubheader>}
      {items.map(({ id, text }) => (
        <MenuItem key={id} value={id}>
          <span inert>
            <Checkbox label="" checked={chosen.includes(id)} />
          </span>
          {text}
        </MenuItem>
      ))}
    </StyledTextField>
  );
}
