import type { MediaType, Participant } from '../../../../protocol/conference.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import type { Notice } from './customSnackbars.ts';

/** The conference as the rules compare it from one state to the next. */
interface Sight extends Pick<ConferenceSlice, 'call' | 'currentParticipant' | 'interrupted'> {
  /** Lost, or failed from the start, until it is back. */
  isAudioLost: boolean;
  isVideoLost: boolean;
}

export function look({ call, currentParticipant, interrupted }: ConferenceSlice, before?: Sight): Sight {
  const { isDecoupled, isConnected } = currentParticipant.live.audio;
  const wasThere = before?.isAudioLost || before?.currentParticipant.live.audio.isConnected;
  const isAudioLost = Boolean(isDecoupled || interrupted?.audio || (!isConnected && wasThere));
  const isVideoLost = Boolean(currentParticipant.live.video.isDecoupled || interrupted?.video);
  return { call, currentParticipant, interrupted, isAudioLost, isVideoLost };
}

type Rule = (before: Sight, after: Sight) => Notice | undefined | false;

/** Follows something that is so or not. */
const change =
  (isSo: (sight: Sight) => unknown, begins: Notice['key'], ends: Notice['key']): Rule =>
  (before, after) => {
    return Boolean(isSo(before)) !== Boolean(isSo(after)) && { key: isSo(after) ? begins : ends };
  };

const members = ({ call }: Sight) => call.activeArea.participants;
const findIn = (people: Participant[], { id }: Participant) => people.find((person) => person.id === id);
const newIn = (people: Participant[], former: Participant[]) =>
  people.find((person) => !findIn(former, person));

/** A switch that failed: `muted` tells which way it should have gone. */
const failure =
  (type: MediaType, unmuting: Notice['key'], muting: Notice['key']): Rule =>
  (before, after) => {
    const { inError, muted } = after.currentParticipant.live[type];
    return inError && !before.currentParticipant.live[type].inError && { key: muted ? unmuting : muting };
  };

const aboutMyself: Rule[] = [
  change(({ currentParticipant: { live } }) => live.audio.muted, 'MIC_MUTED', 'MIC_UNMUTED'),
  failure('video', 'CAM_ERROR_UNMUTE', 'CAM_ERROR_MUTE'),
  change(({ isVideoLost }) => isVideoLost, 'VIDEO_DECOUPLED', 'VIDEO_COUPLED'),
  failure('audio', 'MIC_ERROR_UNMUTE', 'MIC_ERROR_MUTE'),
  change(({ isAudioLost }) => isAudioLost, 'AUDIO_DECOUPLED', 'AUDIO_COUPLED'),
];

const aboutMembers: Rule[] = [
  (before, after) => {
    const person = members(after).length > members(before).length && newIn(members(after), members(before));
    if (!person || person.id === after.currentParticipant.id) return undefined;
    const wasHere = findIn(before.call.absentArea.participants, person);
    return {
      key: wasHere ? 'PARTICIPANT_RECONNECTED' : 'PARTICIPANT_JOINED',
      translationReplacement: { '${0}': person.name || person.id },
    };
  },
  (before, after) => {
    const person = members(after).length < members(before).length && newIn(members(before), members(after));
    if (!person || person.id === after.currentParticipant.id) return undefined;
    return { key: 'PARTICIPANT_LEFT', translationReplacement: { '${0}': person.name || person.id } };
  },
  (before, after) => {
    const former = videoSender(before.call);
    const sender = videoSender(after.call);
    if (former?.id === sender?.id) return undefined;
    const { id } = after.currentParticipant;
    const translationReplacement = sender && { '${0}': sender.name || sender.id };
    const isCamera = (sender ?? former)!.live.video.content === 'camera';
    if (!isCamera) return undefined;
    if (sender?.id === id) return { key: 'CAMERA_CLAIMED' };
    if (former?.id === id) {
      return sender
        ? { key: 'CAMERA_HAS_BEEN_CLAIMED_AS_SENDER', translationReplacement }
        : { key: 'CAM_MUTED' };
    }
    if (sender) return { key: 'CAMERA_HAS_BEEN_CLAIMED_AS_RECEIVER', translationReplacement };
    return findIn(members(after), former!) && { key: 'CAMERA_HAS_BEEN_MUTED' };
  },
];

/** What a member is told when one state of the conference follows another. */
export function noticesFor(before: Sight, after: Sight): Notice[] {
  // The first state and the end are no changes to tell of.
  if (!before.currentParticipant.id || !after.currentParticipant.id) return [];
  return [...aboutMyself, ...aboutMembers].flatMap((rule) => rule(before, after) || []);
}
