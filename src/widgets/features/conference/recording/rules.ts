import type { ConferenceSlice } from '../conferenceSlice.ts';
import { isRecorded } from '../members.ts';

type Conference = Pick<ConferenceSlice, 'call' | 'currentParticipant'>;

/**
 * This member came into a recording that nobody asked them about. Older servers don't say so; `agreedIn` is the call in
 * which the person has agreed.
 */
export function mustAcceptRecording({ call, currentParticipant: me }: Conference, agreedIn: string): boolean {
  const { acceptedRecording, isRecording, mustAcceptRecording: told } = me.live.metadata;
  return told ?? (isRecorded(call) && !isRecording && !acceptedRecording && agreedIn !== call.callID);
}

/** Whose wish to record waits for the consent of others, or for this member's. */
export function recordingRequest({ call, currentParticipant: me }: Conference): 'own' | 'others' | undefined {
  const { participants } = call.activeArea;
  const asking = participants.find(({ live }) => live.metadata.isRequestingRecording);
  if (!asking || participants.every(({ live }) => live.metadata.acceptedRecording)) return undefined;
  return asking.id === me.id ? 'own' : 'others';
}

/** What this member is asked about a recording now. */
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
