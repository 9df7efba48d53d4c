import type { ReactNode, RefObject } from 'react';

import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { SaveActions } from '../../components/records/SaveActions.tsx';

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
  const { title, form, isSaving, canSave, onSave, onClose, children } = props;
  return (
    <DialogFrame
      title={title}
      onClose={onClose}
      actions={<SaveActions {...{ isSaving, canSave, onSave }} onCancel={onClose} />}
    >
      <form ref={form} className="masterdata-form" onSubmit={(event) => event.preventDefault()}>
        {children}
      </form>
    </DialogFrame>
  );
}
