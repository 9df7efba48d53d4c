import { useState, type ReactNode } from 'react';

import { LONGEST_DESCRIPTION, LONGEST_GROUP_NAME } from '../../../../protocol/chat.ts';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { failureText, type Faults } from '../../../components/records/faults.ts';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import type { Chat } from '../rules.ts';
import { IconField } from './IconField.tsx';

import './groupEditor.css';

export type Details = Pick<Chat, 'name' | 'description' | 'icon' | 'iconURL'>;

interface GroupEditorProps {
  localMode: 'create' | 'update';
  group: Details;
  /** What another member has saved in place of this person's text, by field. */
  others?: Faults;
  onChange(changes: Details): void;
  isSaving: boolean;
  /** When it rejects, the editor stays with all that was entered. */
  onSave(): Promise<unknown>;
  onDelete?(): void;
  onCancel(): void;
  children?: ReactNode;
}

export function GroupEditor({
  localMode,
  group,
  others = {},
  onChange,
  isSaving,
  onSave,
  onDelete,
  onCancel,
  children,
}: GroupEditorProps) {
  const { logger, toast } = useShell();
  const t = useTexts();
  const [isRefused, setRefused] = useState(false);
  const { name = '', description = '', iconURL } = group;
  const lacksName = isRefused && !name.trim();

  async function save() {
    if (isSaving) return;
    setRefused(false);
    try {
      if (!name.trim()) throw new Error('A group needs a name.');
      await onSave();
    } catch (error) {
      logger.error('Chat:', error);
      toast.show({ text: failureText(error, 'general.label.errorWhileSaving'), type: 'error' });
      setRefused(true);
    }
  }

  const actions = (
    <>
      {onDelete && (
        <DialogButton variant="text" onClick={onDelete}>
          {t('general.button.delete')}
        </DialogButton>
      )}
      <SaveActions
        isSaving={isSaving}
        saveText={t(`general.button.${localMode}`)}
        onSave={save}
        onCancel={onCancel}
      />
    </>
  );
  return (
    <DialogFrame
      title={t(`dialog.${localMode}.chat.group.title`)}
      className="chat-group"
      actions={actions}
      onClose={onCancel}
    >
      <IconField address={iconURL} onChange={(icon) => onChange({ icon, iconURL: icon ?? undefined })} />
      <StyledTextField
        required
        autoFocus={localMode === 'create'}
        label={t('dialog.create.chat.group.name')}
        value={name}
        error={lacksName || others.name !== undefined}
        helperText={lacksName ? t('dialog.create.chat.group.nameMissing') : others.name}
        slotProps={{ htmlInput: { maxLength: LONGEST_GROUP_NAME } }}
        onChange={({ target }) => onChange({ name: target.value })}
        onKeyDown={({ key, nativeEvent }) => key === 'Enter' && !isComposing(nativeEvent) && void save()}
      />
      <StyledTextField
        multiline
        rows={5}
        label={t('dialog.create.chat.group.description')}
        value={description}
        error={others.description !== undefined}
        helperText={others.description ?? `${description.length} / ${LONGEST_DESCRIPTION}`}
        slotProps={{ htmlInput: { maxLength: LONGEST_DESCRIPTION } }}
        onChange={({ target }) => onChange({ description: target.value })}
      />
      {children}
    </DialogFrame>
  );
}
