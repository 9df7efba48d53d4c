import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { Ask } from '../questions/Ask.ts';
import { agreementSlice } from './agreement.ts';
import { recordingQuestion } from './rules.ts';

const RecordingSelection = lazyPart(() => import('./RecordingSelection.tsx'));

/** Asks everybody whether they agree, and then the asker what to record. */
export function RecordingConsentDialogs() {
  const { hangupConference, sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const question = useWidgetsState((state) =>
    recordingQuestion(conferenceSlice.of(state), agreementSlice.of(state).callID),
  );

  if (!question) return null;
  if (question === 'selection') return <RecordingSelection />;
  const accept = (accepted: boolean) =>
    sendConferenceAction({ name: 'recording_optin_response', params: { accepted }, destination: 'all' });
  if (question === 'entry')
    return (
      <Ask
        key={question}
        title={t('join.optin.dialog.title')}
        content={t('join.optin.dialog.description')}
        yes={t('join.optin.dialog.accept')}
        no={t('join.optin.dialog.decline')}
        onAnswer={(accepted) => (accepted ? accept(true) : hangupConference())}
      />
    );
  return (
    <Ask
      key={question}
      title={t('conference.optin.dialog.title')}
      content={t('conference.optin.dialog.description')}
      yes={t('conference.option.dialog.accept')}
      no={t('conference.option.dialog.decline')}
      onAnswer={accept}
    />
  );
}
