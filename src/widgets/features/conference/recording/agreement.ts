import { slice } from '../../../app/store/slice.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

/**
 * The call in which this person agreed to be recorded. After a reload, or when they are rung again, they aren't asked a
 * second time.
 */
export const agreementSlice = slice(
  'recordingAgreement',
  { callID: '' },
  { 'RECORDING/AGREEMENT': (_, callID: string) => ({ callID }) },
  { saved: ['callID'] },
);

/** Notes each consent, wherever it was given, until that recording has ended. */
export function followAgreement({
  service,
  widgetsStore: { dispatch, getState, subscribe },
}: Pick<Widgets, 'service' | 'widgetsStore'>): void {
  const { sent } = service(createConference);
  const call = () => conferenceSlice.of(getState()).call;
  const note = (hasAgreed?: boolean) =>
    dispatch(agreementSlice.action('RECORDING/AGREEMENT', hasAgreed ? call().callID : ''));

  sent.on('join_request', ({ params }) => params.acceptedRecording && note(true));
  sent.on('recording_optin_response', ({ params }) => note(params.accepted));

  let wasRecorded = false;
  subscribe(() => {
    const { activeArea, absentArea, version } = call();
    // The member who records may merely have lost their line.
    const everybody = [...activeArea.participants, ...absentArea.participants];
    const isRecorded = everybody.some(({ live }) => live.metadata.isRecording);
    const hasEnded = wasRecorded && !isRecorded;
    wasRecorded = isRecorded;
    // Without a version this member has left, and the recording may go on.
    if (hasEnded && version !== null) note(false);
  });
}
