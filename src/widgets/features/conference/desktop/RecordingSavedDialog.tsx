import { openFolder } from '../../../../media/recordings/recordingsFolder.ts';
import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

export default function RecordingSavedDialog({ onClose }: { onClose(): void }) {
  const t = useTexts();
  return (
    <ConfirmationDialog
      open
      title={t('conference.stream-selection.dialog.title')}
      content={t('conference.recording.dialog.open-folder-title')}
      primaryAction={{
        title: t('conference.recording.dialog.confirm'),
        variant: 'contained',
        onClick: openFolder,
      }}
      secondaryAction={{ title: t('conference.recording.dialog.decline'), onClick: onClose }}
      onClose={onClose}
    />
  );
}
