import type { ReactNode } from 'react';

import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { wayOut } from '../../../../../ui/dialogs/leaveDialog.ts';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { SaveActions } from '../../../../components/records/SaveActions.tsx';
import { useTexts } from '../../../../core/texts/useTexts.ts';

import './viewerDialogs.css';

interface ViewerDialogFrameProps {
  title: string;
  onSave(): void;
  onCancel(): void;
  children: ReactNode;
}

export function ViewerDialogFrame({ title, onSave, onCancel, children }: ViewerDialogFrameProps) {
  const t = useTexts();
  return (
    <DialogFrame
      title={title}
      className="cad-dialog-content"
      tools={
        <IconButton
          id="dddW-buttonSettingsClose"
          icon="navigation:close"
          label={t('general.button.close')}
          onClick={() => onCancel()}
          {...wayOut}
        />
      }
      actions={<SaveActions onSave={onSave} onCancel={onCancel} />}
    >
      {children}
    </DialogFrame>
  );
}
