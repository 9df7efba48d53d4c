/*
 * Opens one of four dialogs from a row of buttons. A single string state holds the label of the
 * button pressed, and each dialog compares it with its own label, so no two can be open together.
 * The actions of every dialog lead back to `close`; nothing is saved, deleted or sent.
 */
import { useState } from 'react';

import { GenericButton } from '../../src/ui/bars/GenericButton.tsx';
import { ConfirmationDialog } from '../../src/ui/dialogs/ConfirmationDialog.tsx';
import { DialogButton } from '../../src/ui/dialogs/DialogButton.tsx';
import { DialogFrame } from '../../src/ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../src/ui/dialogs/DialogWindow.tsx';
import { AgreeDisagreeDialog, InfoDialog } from '../../src/ui/dialogs/QuestionDialog.tsx';
import { StyledTextField } from '../../src/ui/inputs/StyledTextField.tsx';

export default function DialogsSample() {
  // The empty string matches no label and means that all are closed. A label changed in the button
  // list must change in the comparison too, or its button opens nothing.
  const [open, setOpen] = useState('');
  const close = () => setOpen('');
  // Handed to the form's frame as its buttons; both just close it.
  const actions = (
    <>
      <DialogButton onClick={close}>Cancel</DialogButton>
      <DialogButton variant="contained" onClick={close}>
        Save
      </DialogButton>
    </>
  );
  // The first three dialogs stay rendered and get `open` as a flag. The form is rendered only
  // while open, so its text field, which keeps its own value, starts from the default text each
  // time.
  return (
    <>
      <div className="stage-row">
        {['Info', 'Agree or disagree', 'Confirmation', 'Form'].map((name) => (
          <GenericButton key={name} text={name} onClick={() => setOpen(name)} />
        ))}
      </div>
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
      {open === 'Form' && (
        <DialogWindow onClose={close}>
          <DialogFrame title="Report a fault" onClose={close} actions={actions}>
            <StyledTextField fullWidth label="Machine" defaultValue="Pump 4, north hall" />
          </DialogFrame>
        </DialogWindow>
      )}
    </>
  );
}
