import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { createJoining } from './joining.ts';

/** Asks before somebody enters a call that is recorded. */
export default function RecordingOptIn() {
  const { acceptRecording, joinLeave } = useService(createJoining);
  const t = useTexts();
  const text = (key: string) => t(`join.optin.dialog.${key}`);
  return (
    <Themed>
      <ConfirmationDialog
        open
        backDropCloseActive
        title={text('title')}
        content={<p>{text('description')}</p>}
        primaryAction={{ title: text('accept'), variant: 'contained', onClick: acceptRecording }}
        secondaryAction={{ title: text('decline'), onClick: joinLeave }}
        onClose={joinLeave}
      />
    </Themed>
  );
}
