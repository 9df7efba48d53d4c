import { useState } from 'react';

import { GenericButton } from '../../src/ui/bars/GenericButton.tsx';
import { ConfirmationDialog } from '../../src/ui/dialogs/ConfirmationDialog.tsx';
import { DialogBar } from '../../src/ui/dialogs/DialogBar.tsx';
import { PlainWindow } from '../../src/ui/dialogs/PlainWindow.tsx';
import { AgreeDisagreeDialog, InfoDialog } from '../../src/ui/dialogs/QuestionDialog.tsx';

export default function DialogsSample() {
  const [open, setOpen] = useState('');
  const close = () => setOpen('');
  return (
    <>
      {['Info', 'Agree or disagree', 'Confirmation', 'Plain'].map((name) => (
        <GenericButton key={name} text={name} onClick={() => setOpen(name)} />
      ))}
      <InfoDialog
        open={open === 'Info'}
        onClose={close}
        title="The instruction is saved"
        content="Your colleagues see it the next time they open the list."
        agreeText="OK"
      />
      <AgreeDisagreeDialog
        open={open === 'Agree or disagree'}
        title="Delete the instruction?"
        content="“Changing the oil filter” and its 12 steps are gone then. This cannot be undone."
        disagreeText="Keep it"
        agreeText="Delete"
        onDisagree={close}
        onAgree={close}
      />
      <ConfirmationDialog
        open={open === 'Confirmation'}
        onClose={close}
        title="Assign the training"
        content="Three people are told by mail."
        primaryAction={{ title: 'Assign', onClick: close, variant: 'contained' }}
        secondaryAction={{ title: '', onClick: close }}
        backDropCloseActive
      />
      {open === 'Plain' && (
        <PlainWindow onClose={close}>
          <DialogBar title="Light enough for the first page" onClose={close} />
        </PlainWindow>
      )}
    </>
  );
}
