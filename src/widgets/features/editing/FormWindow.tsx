import { useState, type ReactNode } from 'react';

import { isSame } from '../../../shared/rules/versions.ts';
import { DialogWindow } from '../../../ui/dialogs/DialogWindow.tsx';
import { AgreeDisagreeDialog } from '../../../ui/dialogs/QuestionDialog.tsx';
import { useTexts } from '../../app/useWidgets.ts';

interface FormWindowProps {
  fullScreen?: boolean;
  className?: string;
  /** What somebody has written or chosen in it, and not taken over yet. */
  draft: unknown;
  onClose(): void;
  /** Gets the way out for its close button. */
  children(leave: () => void): ReactNode;
}

/** A window that asks before it closes with something that would be lost. */
export function FormWindow({ draft, onClose, children, ...window }: FormWindowProps) {
  const t = useTexts();
  const [first] = useState(draft);
  const [isAsking, setAsking] = useState(false);
  const leave = () => (isSame(draft, first) ? onClose() : setAsking(true));
  return (
    <>
      <DialogWindow {...window} onClose={leave}>
        {children(leave)}
      </DialogWindow>
      <AgreeDisagreeDialog
        open={isAsking}
        isDisagreeFinal
        title={t('products.productEditor.popup.cancel.title')}
        content={t('products.productEditor.popup.cancel.content')}
        agreeText={t('products.productEditor.popup.cancel.continue')}
        onAgree={() => setAsking(false)}
        disagreeText={t('products.productEditor.popup.cancel.cancel')}
        onDisagree={onClose}
      />
    </>
  );
}
