import type { ConferenceState, Participant } from '../../../../../src/protocol/conference.ts';
import { textOf } from '../../../../core/fieldsOf.ts';
import { about, type Memory } from '../memory.ts';
import { changeActive, isAnyoneSendingVideo, participantIn, withMetadata } from '../state.ts';
import { mayShow, showVideo, WATCHING, withSession } from './media.ts';
import { everybody, LONGEST_NAME, oneself, oneselfWith, type Rules } from './rule.ts';

type Metadata = Participant['live']['metadata'];

const NO_REQUEST = { isRequestingRecording: false, acceptedRecording: undefined };

const forAll = (state: ConferenceState, change: Partial<Metadata>) =>
  changeActive(state, everybody(state), (member) => withMetadata(member, change));

const forOne = (state: ConferenceState, id: string, change: Partial<Metadata>) =>
  changeActive(state, [id], (member) => withMetadata(member, change));

const isAsking = (state: ConferenceState, id: string) =>
  participantIn(state, 'activeArea', id)?.live.metadata.isRequestingRecording;

/** Whether somebody records, or asks for it. */
const isRecorded = ({ activeArea }: ConferenceState) =>
  activeArea.participants.some(
    ({ live }) => live.metadata.isRecording || live.metadata.isRequestingRecording,
  );

/** Somebody agrees to the recording that is asked for or runs, perhaps while they still stand in the lobby. */
export function agree(state: ConferenceState, id: string, memory: Memory) {
  if (isRecorded(state)) about(memory, id).agreedTo = memory.recordings;
}

/** Whether this member hasn't agreed to the recording yet, because they came in after the others were asked. */
export const owesConsent = (state: ConferenceState, id: string, memory: Memory): boolean =>
  isRecorded(state) && about(memory, id).agreedTo !== memory.recordings;

const SILENT = { send: false, receive: false, muted: true };

/**
 * Connects a member who has just come in. A member who has not agreed to the recording is asked first: until then
 * nobody hears or sees them.
 */
export function openMedia(state: ConferenceState, id: string, memory: Memory): ConferenceState {
  const { firstMedia } = about(memory, id);
  if (owesConsent(state, id, memory)) {
    return changeActive(state, [id], (member) =>
      withSession(
        withSession(withMetadata(member, { mustAcceptRecording: true }), 'audio', SILENT),
        'video',
        { ...WATCHING, ...SILENT },
      ),
    );
  }
  const isAsked = everybody(state).some((other) => isAsking(state, other));
  const connected = changeActive(state, [id], (member) =>
    withSession(
      withSession(
        withMetadata(member, {
          mustAcceptRecording: false,
          acceptedRecording: isAsked || undefined,
        }),
        'audio',
        { send: true, receive: true, muted: firstMedia?.isAudioMuted !== false, content: 'microphone' },
      ),
      'video',
      WATCHING,
    ),
  );
  const shows =
    firstMedia?.isVideoMuted === false &&
    mayShow(participantIn(connected, 'activeArea', id)!, 'camera') &&
    !isAnyoneSendingVideo(connected);
  return shows ? showVideo(connected, id, 'camera', firstMedia.videoCodecs) : connected;
}

/**
 * Connects the members who have agreed meanwhile, and everybody who is still being asked when nobody records any more.
 */
export function connectAgreed(state: ConferenceState, memory: Memory): ConferenceState {
  return state.activeArea.participants
    .filter(({ id, live }) => live.metadata.mustAcceptRecording && !owesConsent(state, id, memory))
    .reduce((next, { id }) => openMedia(next, id, memory), state);
}

/** Ends a member's own recording and own request, and nobody else's. */
export const stopRecording = (state: ConferenceState, id: string) =>
  forOne(isAsking(state, id) ? forAll(state, NO_REQUEST) : state, id, { isRecording: false });

/** Whoever is left alone has nobody to record any more. */
export const endLonelyRequest = (state: ConferenceState) =>
  everybody(state).length === 1 ? forAll(state, NO_REQUEST) : state;

export const recordingRules: Rules = {
  request_recording: {
    may: oneselfWith('request_recording'),
    does(state, { sender, memory }) {
      // Whoever presses again while others think it over must not undo the answers of those who have agreed.
      if (isAsking(state, sender.id)) return state;
      memory.recordings += 1;
      const asking = { isRequestingRecording: true, acceptedRecording: true };
      const asked = forOne(forAll(state, NO_REQUEST), sender.id, asking);
      agree(asked, sender.id, memory);
      return asked;
    },
  },

  recording_optin_response: {
    may: oneself,
    does(state, { sender, params: { accepted }, memory }) {
      if (accepted === true) agree(state, sender.id, memory);
      if (typeof accepted !== 'boolean' || !everybody(state).some((id) => isAsking(state, id))) return state;
      const answered = forOne(state, sender.id, { acceptedRecording: accepted });
      // The answers stay: they show the member who asked whether the others refused or the request was cancelled.
      return accepted ? answered : forAll(answered, { isRequestingRecording: false });
    },
  },

  start_recording: {
    may: oneselfWith('record'),
    does(state, { sender, params: { type } }) {
      const isAgreed = state.activeArea.participants.every(({ live }) => live.metadata.acceptedRecording);
      if (!isAgreed || !isAsking(state, sender.id) || (type !== 'stream' && type !== 'screen')) return state;
      return forOne(forAll(state, NO_REQUEST), sender.id, { isRecording: true, recordingType: type });
    },
  },

  stop_recording: { may: oneself, does: (state, { sender }) => stopRecording(state, sender.id) },

  update_user_encryption_key: {
    may: oneself,
    does(state, { params }) {
      const encryptionKey = textOf(params.encryptionKey);
      return encryptionKey.length <= LONGEST_NAME ? { state, encryptionKey } : state;
    },
  },
};
