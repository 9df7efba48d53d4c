import Autocomplete from '@mui/material/Autocomplete';
import Chip from '@mui/material/Chip';
import type { SxProps, Theme } from '@mui/material/styles';
import { useState, type SyntheticEvent } from 'react';

import { useKit } from '../kit.ts';
import { StyledTextField } from './StyledTextField.tsx';

import './tagInput.css';

interface TagInputProps {
  value: readonly string[];
  /** Gets the whole new list. */
  onChange(tags: string[]): void;
  /** What is being typed, when the caller keeps it. Otherwise it counts as the last tag, also without the Enter key. */
  inputValue?: string;
  onInputChange?(event: SyntheticEvent, text: string): void;
  /** Offered while typing. */
  options?: readonly string[];
  fullWidth?: boolean;
  id?: string;
  size?: 'small' | 'medium';
  required?: boolean;
  placeholder?: string;
  margin?: 'none' | 'dense' | 'normal';
  className?: string;
  /** A class of the input element, by which a screen finds it. */
  inputId?: string;
  sx?: SxProps<Theme>;
  tagSx?: SxProps<Theme>;
  textFieldSx?: SxProps<Theme>;
  textFieldInputSx?: SxProps<Theme>;
}

const none: readonly string[] = [];

/** Words that become chips with the Enter key. */
export function TagInput(props: TagInputProps) {
  const { t, isVuzix, isHmt1 } = useKit();
  const { options = none, className = '', id = 'tags-filled', inputId = '' } = props;
  const placeholder = props.placeholder ?? t('reusable.tag.add');
  const isOnGlasses = isVuzix || isHmt1;
  const [typed, setTyped] = useState('');
  const text = props.inputValue ?? typed;
  const [isCounted, setCounted] = useState(false);
  const pending = isCounted && props.value.at(-1) === text.trim() ? props.value.slice(-1) : none;
  const tags = props.value.slice(0, props.value.length - pending.length);

  const type = (event: SyntheticEvent, next: string, reason?: string) => {
    setTyped(next);
    props.onInputChange?.(event, next);
    if (props.inputValue !== undefined || reason !== 'input') return;
    const tag = next.trim();
    const counts = tag !== '' && !tags.includes(tag);
    setCounted(counts);
    if (counts || pending.length > 0) props.onChange(counts ? [...tags, tag] : tags);
  };

  return (
    <Autocomplete
      multiple
      freeSolo
      id={id}
      className={`tag-input-component ${className}`}
      sx={props.sx}
      size={props.size}
      fullWidth={props.fullWidth}
      options={options}
      value={tags}
      onChange={(_, next, reason) => {
        // Phone keyboards write a blank behind each word. With it, two different tags would look the same.
        const whole = [...new Set(next.map((tag) => tag.trim()))].filter(Boolean);
        props.onChange(reason === 'removeOption' ? [...whole, ...pending] : whole);
      }}
      inputValue={text}
      onInputChange={type}
      // Each tag can be taken away by itself; the words for all of them at once would cover the input.
      disableClearable={isHmt1}
      renderValue={(shown, getItemProps) =>
        shown.map((tag, index) => {
          const { key, ...item } = getItemProps({ index });
          // Glasses reach the tag, but not the cross in it.
          const press = isOnGlasses ? item.onDelete : undefined;
          return <Chip key={key} {...item} label={tag} sx={props.tagSx} onClick={press} vuzix-focus="true" />;
        })
      }
      slotProps={{
        clearIndicator: { 'vuzix-focus': 'true' },
        // In front of the dialogs, which lie higher than the control kit expects.
        popper: { sx: { zIndex: 1600 } },
      }}
      renderInput={({ slotProps, ...field }) => (
        <StyledTextField
          {...field}
          required={props.required}
          placeholder={placeholder}
          margin={props.margin}
          sx={props.textFieldSx}
          slotProps={{
            ...slotProps,
            input: { ...slotProps.input, sx: props.textFieldInputSx },
            htmlInput: {
              ...slotProps.htmlInput,
              className: `${slotProps.htmlInput.className} ${inputId}`,
              'aria-label': placeholder,
              enterKeyHint: 'go',
            },
          }}
        />
      )}
    />
  );
}
