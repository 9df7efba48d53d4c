import type { ConferenceSlice } from '../conferenceSlice.ts';

/** Whose wish to record waits for the consent of others, or for this member's. */
export function recordingRequest({
  call,
  currentParticipant: me,
}: Pick<ConferenceSlice, 'call' | 'currentParticipant'>): 'own' | 'others' | undefined {
  const { participants } = call.activeArea;
  const asking = participants.find(({ live }) => live.metadata.isRequestingRecording);
  if (!asking || participants.every(({ live }) => live.metadata.acceptedRecording)) return undefined;
  return asking.id === me.id ? 'own' : 'others';
}

/** What this member is asked about a recording now. */
export function recordingQuestion({
  call,
  currentParticipant: me,
}: Pick<ConferenceSlice, 'call' | 'currentParticipant'>): 'entry' | 'consent' | 'selection' | undefined {
  const { participants } = call.activeArea;
  const { acceptedRecording, isRequestingRecording, mustAcceptRecording } = me.live.metadata;
  if (mustAcceptRecording) return 'entry';
  const isAsked = participants.some(({ id, live }) => id !== me.id && live.metadata.isRequestingRecording);
  if (isAsked && !acceptedRecording) return 'consent';
  const isAgreed = participants.every(({ live }) => live.metadata.acceptedRecording);
  return isRequestingRecording && isAgreed ? 'selection' : undefined;
}
