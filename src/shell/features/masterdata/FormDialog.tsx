import type { ReactNode, RefObject } from 'react';

import { DialogButton } from '../../../ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

import './masterdata.css';

interface FormDialogProps {
  title: string;
  form: RefObject<HTMLFormElement | null>;
  isSaving: boolean;
  /** False while there is nothing to save yet. */
  canSave?: boolean;
  onSave(): Promise<void>;
  onClose(): void;
  children: ReactNode;
}

/** The editor of a record: its fields in one column, and two ways to end. */
export function FormDialog(props: FormDialogProps) {
  const { title, form, isSaving, canSave = true, onSave, onClose, children } = props;
  const t = useTexts();
  return (
    <DialogFrame
      title={title}
      onClose={onClose}
      actions={
        <>
          <DialogButton disabled={isSaving} onClick={() => onClose()}>
            {t('general.button.cancel')}
          </DialogButton>
          <DialogButton
            variant="contained"
            disabled={!canSave}
            aria-busy={isSaving}
            onClick={() => void onSave()}
          >
            {t('general.button.save')}
          </DialogButton>
        </>
      }
    >
      <form ref={form} className="masterdata-form" onSubmit={(event) => event.preventDefault()}>
        {children}
      </form>
    </DialogFrame>
  );
}
