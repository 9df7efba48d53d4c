import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

interface RecordButtonsProps {
  /** The record's name. */
  name: string;
  onEdit(): void;
  onRemove(): void;
}

/** The buttons at the end of a row. */
export function RecordButtons({ name, onEdit, onRemove }: RecordButtonsProps) {
  const t = useTexts();
  return (
    <>
      <IconButton icon="editor:mode_edit" label={`${t('general.button.edit')}: ${name}`} onClick={onEdit} />
      <IconButton
        icon="action:delete"
        label={`${t('admin.user.ariaLabel.removeUser')}: ${name}`}
        onClick={onRemove}
      />
    </>
  );
}
