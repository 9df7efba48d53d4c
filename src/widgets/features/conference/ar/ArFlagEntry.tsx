import { useRef, useState, type KeyboardEvent } from 'react';

import { LONGEST_FLAG_LABEL, type ArFlag } from '../../../../protocol/ar.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

interface ArFlagEntryProps {
  flag: ArFlag;
  onRename(label: string): void;
  onDelete(): void;
}

export function ArFlagEntry({ flag: { id, label }, onRename, onDelete }: ArFlagEntryProps) {
  const t = useTexts();
  const editButton = useRef<HTMLButtonElement>(null);
  /**
   * The label that is being typed, and the one that it replaces. When another member changes the label, theirs is shown
   * instead.
   */
  const [draft, setDraft] = useState<{ over: string; text: string }>();
  const edited = draft?.over === label ? draft.text : label;
  const named = { '${0}': String(id) };

  function endEditing(isConfirmed: boolean) {
    if (isConfirmed) onRename(edited);
    setDraft(undefined);
    editButton.current?.focus();
  }

  function pressKey(event: KeyboardEvent) {
    if (isComposing(event.nativeEvent) || (event.key !== 'Enter' && event.key !== 'Escape')) return;
    // The key is used up: it neither closes the drawer nor presses the button that gets the focus.
    event.preventDefault();
    endEditing(event.key === 'Enter');
  }

  return (
    <li className="flag-entry">
      {draft ? (
        <Themed>
          <StyledTextField
            fullWidth
            autoFocus
            size="small"
            value={edited}
            placeholder={t('ar.flag.text.placeholder')}
            slotProps={{
              htmlInput: { 'aria-label': t('ar.flag.text.placeholder'), maxLength: LONGEST_FLAG_LABEL },
            }}
            onChange={({ target }) => setDraft({ over: label, text: target.value })}
            onKeyDown={pressKey}
          />
        </Themed>
      ) : (
        <span className="flag-main">{`${id} - ${label}`}</span>
      )}
      <IconButton
        ref={editButton}
        icon={draft ? 'check' : 'edit'}
        label={t(draft ? 'general.button.apply' : 'ar.flag.button.rename', named)}
        onClick={() => (draft ? endEditing(true) : setDraft({ over: label, text: label }))}
      />
      <IconButton
        icon={draft ? 'close' : 'delete'}
        label={t(draft ? 'general.button.cancel' : 'ar.flag.button.delete', named)}
        className="ar-flag-undo"
        onClick={() => (draft ? endEditing(false) : onDelete())}
      />
    </li>
  );
}
