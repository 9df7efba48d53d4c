import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { Ask } from '../questions/Ask.ts';
import { recordingQuestion } from './rules.ts';

const RecordingSelection = lazyPart(() => import('./RecordingSelection.tsx'));

/** Asks everybody whether they agree, and then the asker what to record. */
export function RecordingConsentDialogs() {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const question = useWidgetsState((state) => recordingQuestion(conferenceSlice.of(state)));

  if (!question) return null;
  if (question === 'selection') return <RecordingSelection />;
  return (
    <Ask
      title={t('conference.optin.dialog.title')}
      content={t('conference.optin.dialog.description')}
      yes={t('conference.option.dialog.accept')}
      no={t('conference.option.dialog.decline')}
      onAnswer={(accepted) =>
        sendConferenceAction({ name: 'recording_optin_response', params: { accepted }, destination: 'all' })
      }
    />
  );
}
