import type { ConferenceState, Participant } from '../../../../../src/protocol/conference.ts';
import { textOf } from '../../../../core/fieldsOf.ts';
import { changeActive, participantIn, withMetadata } from '../state.ts';
import { everybody, LONGEST_NAME, oneself, oneselfWith, type Rules } from './rule.ts';

type Metadata = Participant['live']['metadata'];

const NO_REQUEST = { isRequestingRecording: false, acceptedRecording: undefined };

const forAll = (state: ConferenceState, change: Partial<Metadata>) =>
  changeActive(state, everybody(state), (member) => withMetadata(member, change));

const forOne = (state: ConferenceState, id: string, change: Partial<Metadata>) =>
  changeActive(state, [id], (member) => withMetadata(member, change));

const isAsking = (state: ConferenceState, id: string) =>
  participantIn(state, 'activeArea', id)?.live.metadata.isRequestingRecording;

/** Ends a member's own recording and own request, and nobody else's. */
export const stopRecording = (state: ConferenceState, id: string) =>
  forOne(isAsking(state, id) ? forAll(state, NO_REQUEST) : state, id, { isRecording: false });

export const recordingRules: Rules = {
  request_recording: {
    may: oneselfWith('request_recording'),
    does: (state, { sender }) =>
      forOne(forAll(state, NO_REQUEST), sender.id, { isRequestingRecording: true, acceptedRecording: true }),
  },

  recording_optin_response: {
    may: oneself,
    does(state, { sender, params: { accepted } }) {
      if (typeof accepted !== 'boolean' || !everybody(state).some((id) => isAsking(state, id))) return state;
      const answered = forOne(state, sender.id, { acceptedRecording: accepted });
      // The answers stay: by them the asker tells a refusal from the own cancel.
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
