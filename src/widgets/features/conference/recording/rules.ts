import type { ConferenceSlice } from '../conferenceSlice.ts';
import { isRecorded } from '../members.ts';

type Conference = Pick<ConferenceSlice, 'call' | 'currentParticipant'>;

/**
 * Whether this member came into a recording and hasn't agreed to it. Older servers don't say so; then `agreedIn` helps,
 * the call in which the person has agreed.
 */
export function mustAcceptRecording({ call, currentParticipant: me }: Conference, agreedIn: string): boolean {
  const { acceptedRecording, isRecording, mustAcceptRecording: told } = me.live.metadata;
  return told ?? (isRecorded(call) && !isRecording && !acceptedRecording && agreedIn !== call.callID);
}

/** Whether a request to record waits for the consent of others ("own") or of this member ("others"). */
export function recordingRequest({ call, currentParticipant: me }: Conference): 'own' | 'others' | undefined {
  const { participants } = call.activeArea;
  const asking = participants.find(({ live }) => live.metadata.isRequestingRecording);
  if (!asking || participants.every(({ live }) => live.metadata.acceptedRecording)) return undefined;
  return asking.id === me.id ? 'own' : 'others';
}

/** The question about a recording that this member has to answer now. */
export function recordingQuestion(
  conference: Conference,
  agreedIn: string,
): 'entry' | 'consent' | 'selection' | undefined {
  if (mustAcceptRecording(conference, agreedIn)) return 'entry';
  const { call, currentParticipant: me } = conference;
  const { participants } = call.activeArea;
  const { acceptedRecording, isRequestingRecording } = me.live.metadata;
  const isAsked = participants.some(({ id, live }) => id !== me.id && live.metadata.isRequestingRecording);
  if (isAsked && !acceptedRecording) return 'consent';
  const isAgreed = participants.every(({ live }) => live.metadata.acceptedRecording);
  return isRequestingRecording && isAgreed ? 'selection' : undefined;
}
