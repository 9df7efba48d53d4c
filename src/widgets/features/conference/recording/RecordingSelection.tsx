import { wakeSound } from '../../../../media/recordings/audioMix.ts';
import type { RecordingType } from '../../../../protocol/conference.ts';
import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { useOpenQuestion } from '../questions/openQuestions.ts';
import { createScreenPicker } from './screenPicker.ts';

export default function RecordingSelection() {
  const { platformService } = useWidgets();
  const { sendConferenceAction } = useService(createConference);
  const screenPicker = useService(createScreenPicker);
  const t = useTexts();
  const hasPicture = useWidgetsState((state) => Boolean(videoSender(conferenceSlice.of(state).call)));
  const hasScreen = !platformService.isDesktopHost();

  const title = t('conference.stream-selection.dialog.title');
  useOpenQuestion(title);

  const choice = (type: RecordingType, isDisabled: boolean) => ({
    title: t(`conference.stream-selection.dialog.${type}`),
    isDisabled,
    onClick() {
      if (type === 'screen') screenPicker.pick();
      sendConferenceAction({ name: 'start_recording', params: { type }, destination: 'all' });
      wakeSound();
    },
  });

  return (
    <ConfirmationDialog
      open
      title={title}
      content={t(
        hasPicture || hasScreen
          ? 'conference.stream-selection.dialog.description'
          : 'conference.no-sender.no-actions.text',
      )}
      primaryAction={choice('screen', !hasScreen)}
      secondaryAction={choice('stream', !hasPicture)}
      onClose={() => sendConferenceAction({ name: 'stop_recording', params: {}, destination: 'all' })}
    />
  );
}
