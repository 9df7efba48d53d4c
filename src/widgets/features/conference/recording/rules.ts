import type { ConferenceSlice } from '../conferenceSlice.ts';

/** What this member is asked about a recording now. */
export function recordingQuestion({
  call,
  currentParticipant: me,
}: Pick<ConferenceSlice, 'call' | 'currentParticipant'>): 'consent' | 'selection' | undefined {
  const { participants } = call.activeArea;
  const { acceptedRecording, isRequestingRecording } = me.live.metadata;
  const isAsked = participants.some(({ id, live }) => id !== me.id && live.metadata.isRequestingRecording);
  if (isAsked && !acceptedRecording) return 'consent';
  const isAgreed = participants.every(({ live }) => live.metadata.acceptedRecording);
  return isRequestingRecording && isAgreed ? 'selection' : undefined;
}
