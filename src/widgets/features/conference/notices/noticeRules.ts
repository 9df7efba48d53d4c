import type {
  ConferenceState,
  DeviceState,
  MediaType,
  Participant,
} from '../../../../protocol/conference.ts';
import { isMissing } from '../../../../shared/rules/missingDevice.ts';
import { decodeChatText } from '../../../../shared/texts/chatText.ts';
import { quoteOf } from '../../../../shared/texts/texts.ts';
import type { TextTable } from '../../../app/translations.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import { memberName } from '../memberName.ts';
import { isRecorded, videoSender } from '../members.ts';
import { roleText } from '../participants/roles.ts';
import type { Notice, NoticeKey } from './customSnackbars.ts';

/** The conference as the rules compare it from one state to the next. */
interface Sight extends ConferenceSlice {
  /** The sound was lost, or failed from the start, and isn't back. */
  isAudioLost: boolean;
  isVideoLost: boolean;
  /** This member works in the 3D viewer instead, until the picture is back. */
  hasLeftVideo: boolean;
}

export interface Circumstances {
  t: TextTable;
  /** The notice that was asked for last, while it shows or waits. */
  shownLast?: NoticeKey;
  /** This client cancelled its own request for a recording. */
  hasCancelled: boolean;
  /** Glasses have no chat, and a tool may cover it: then a message can only be read in its notice. */
  hasChat: boolean;
  /** The state of this member's own devices. */
  devices: Record<MediaType, DeviceState>;
}

const isInCadViewer = ({ live }: Participant) =>
  live.features.some(({ name, mode }) => name === 'cad-viewer' && mode === 'interactive');

export function look(conference: ConferenceSlice, before?: Sight): Sight {
  const { currentParticipant, interrupted } = conference;
  const { isDecoupled, isConnected } = currentParticipant.live.audio;
  const wasThere = before?.isAudioLost || before?.currentParticipant.live.audio.isConnected;
  const isAudioLost = Boolean(isDecoupled || interrupted?.audio || (!isConnected && wasThere));
  const isVideoOff = Boolean(currentParticipant.live.video.isDecoupled || interrupted?.video);
  const hasLeftVideo =
    isVideoOff && (before?.hasLeftVideo || isInCadViewer(currentParticipant)) && !before?.isVideoLost;
  return { ...conference, isAudioLost, isVideoLost: isVideoOff && !hasLeftVideo, hasLeftVideo };
}

type Rule<News = Notice> = (
  before: Sight,
  after: Sight,
  circumstances: Circumstances,
) => News | undefined | false;

/** Makes a rule for something that is either so or not, with a notice for its begin and its end. */
const change =
  (isSo: (sight: Sight) => unknown, begins?: NoticeKey, ends?: NoticeKey): Rule =>
  (before, after) => {
    const key = isSo(after) ? begins : ends;
    return Boolean(isSo(before)) !== Boolean(isSo(after)) && key && { key };
  };

/** Says nothing of `key` when the member has just read who did it. */
const unlessTold =
  (rule: Rule, key: NoticeKey, told: NoticeKey): Rule =>
  (before, after, circumstances) => {
    const notice = rule(before, after, circumstances);
    return notice && !(notice.key === key && circumstances.shownLast === told) && notice;
  };

const members = ({ call }: Sight) => call.activeArea.participants;
const ownMetadata = ({ currentParticipant }: Sight) => currentParticipant.live.metadata;
const allNewIn = <Entry extends { id: string }>(entries: Entry[], former: Entry[]) => {
  if (entries.length <= former.length) return [];
  const known = new Set(former.map(({ id }) => id));
  return entries.filter(({ id }) => !known.has(id));
};
const newIn = <Entry extends { id: string }>(entries: Entry[], former: Entry[]) =>
  allNewIn(entries, former)[0];
const isIn = (people: Participant[], { id }: Participant) => people.some((person) => person.id === id);
const about = ({ id, name }: Participant, { t }: Circumstances) => ({
  translationReplacement: { '${0}': name ? memberName(t, name) : id },
});

/**
 * Makes a rule for a switch that failed: `muted` tells which way it should have gone. If a device is missing, another
 * notice gives the reason.
 */
const failure =
  (type: MediaType, unmuting: NoticeKey, muting: NoticeKey): Rule =>
  (before, after, { devices }) => {
    const { inError, muted } = after.currentParticipant.live[type];
    const isNews = inError && !before.currentParticipant.live[type].inError && !isMissing(devices[type]);
    return isNews && { key: muted ? unmuting : muting };
  };

interface Picture {
  icon: string;
  lostIcon: string;
  muted: NoticeKey;
  mutedByOther: NoticeKey;
}

/** The pictures that have notices. Others, such as that of the 3D viewer, come and go without one. */
const PICTURES: Partial<Record<Participant['live']['video']['content'], Picture>> = {
  camera: {
    icon: 'videocam',
    lostIcon: 'videocam_off',
    muted: 'CAM_MUTED',
    mutedByOther: 'CAMERA_HAS_BEEN_MUTED',
  },
  screen: {
    icon: 'screen_share',
    lostIcon: 'stop_screen_share',
    muted: 'SCREEN_MUTED',
    mutedByOther: 'SCREEN_HAS_BEEN_MUTED',
  },
};

/**
 * The member who sends a picture, and which. The server's list of members is used, since this client's own record also
 * stops sending with a lost line.
 */
function presenter({ call, currentParticipant }: Sight) {
  const member = videoSender(call);
  const picture = member && PICTURES[member.live.video.content];
  return { member, picture, isMe: member?.id === currentParticipant.id };
}

const ownPicture: Rule = (before, after, circumstances) => {
  const former = presenter(before);
  const { member, picture, isMe } = presenter(after);
  if (isMe) return !former.isMe && picture && { key: 'CAMERA_CLAIMED', icon: picture.icon };
  if (!former.isMe || !former.picture) return undefined;
  if (!member) return { key: former.picture.muted };
  return {
    key: 'CAMERA_HAS_BEEN_CLAIMED_AS_SENDER',
    icon: former.picture.lostIcon,
    ...about(member, circumstances),
  };
};

const othersPicture: Rule = (before, after, circumstances) => {
  const former = presenter(before);
  const { member, picture, isMe } = presenter(after);
  if (isMe || former.isMe || member?.id === former.member?.id) return undefined;
  if (member)
    return (
      picture && {
        key: 'CAMERA_HAS_BEEN_CLAIMED_AS_RECEIVER',
        icon: picture.icon,
        ...about(member, circumstances),
      }
    );
  return (
    former.member &&
    isIn(members(after), former.member) &&
    former.picture && { key: former.picture.mutedByOther }
  );
};

const ownRole: Rule = (
  { currentParticipant: { roles: former } },
  { call, currentParticipant: { roles } },
  { t },
) => {
  const isSame = String(former.toSorted()) === String(roles.toSorted());
  if (isSame || former.length === 0 || roles.length === 0) return undefined;
  return {
    key: 'ROLE_CHANGED',
    translationReplacement: { '${0}': roleText(t, String(roles[0]), call.type) },
  };
};

/** A loss is told until the sound is back. Whoever left the sound on purpose knows. */
const ownSound: Rule = (before, after) => {
  if (before.isAudioLost === after.isAudioLost) return undefined;
  if (!after.isAudioLost) return { key: 'AUDIO_COUPLED' };
  // Without a line, `currentParticipant` is decoupled as well; the call's own record knows only of who left.
  const { id } = after.currentParticipant;
  const isOnPurpose = members(after).find((member) => member.id === id)?.live.audio.isDecoupled;
  return { key: 'AUDIO_DECOUPLED', ...(!isOnPurpose && { lastsUntil: 'AUDIO_COUPLED' }) };
};

const joining: Rule = (before, after, circumstances) => {
  const person = members(before).length > 0 && newIn(members(after), members(before));
  if (!person || person.id === after.currentParticipant.id) return undefined;
  const wasHere = isIn(before.call.absentArea.participants, person);
  return { key: wasHere ? 'PARTICIPANT_RECONNECTED' : 'PARTICIPANT_JOINED', ...about(person, circumstances) };
};

const leaving: Rule = (before, after, circumstances) => {
  const person = newIn(members(before), members(after));
  return (
    person &&
    person.id !== after.currentParticipant.id && { key: 'PARTICIPANT_LEFT', ...about(person, circumstances) }
  );
};

const requestOver: Rule = (before, after, { hasCancelled }) => {
  if (!ownMetadata(before).isRequestingRecording || ownMetadata(after).isRequestingRecording)
    return undefined;
  if (hasCancelled) return { key: 'RECORDING_CANCELLED' };
  const hasDeclined = ({ id, live }: Participant) =>
    id !== after.currentParticipant.id && live.metadata.acceptedRecording === false;
  return members(after).some(hasDeclined) && { key: 'RECORDING_DECLINED' };
};

const isAgreed = (sight: Sight) =>
  members(sight).every(({ live }) => live.metadata.acceptedRecording === true);

const recording: Rule = (before, after) => {
  if (isRecorded(before.call) === isRecorded(after.call)) return undefined;
  if (isRecorded(after.call)) return { key: 'RECORDING_STARTED' };
  // Only the recorder knows whether this member's own recording is saved. It tells after its last write.
  return !ownMetadata(before).isRecording && { key: 'REMOTE_RECORDING_STOPPED' };
};

const MS_A_WORD = 300;
const chatOf = ({ history }: ConferenceState) => history.filter(({ action }) => action.name === 'chat');

const chatMessage: Rule<Notice[]> = (before, after, { t, hasChat }) => {
  if (hasChat || before.call.history === after.call.history) return undefined;
  return allNewIn(chatOf(after.call), chatOf(before.call))
    .filter(({ user }) => user.id !== after.currentParticipant.id)
    .map(({ user, action }) => {
      const text = decodeChatText(action.params.message);
      const words = Math.min(Math.max(text.split(' ').length, 10), 50);
      const message = quoteOf(memberName(t, user.name), text);
      return { key: 'CHAT_MESSAGE', message, autoHideDuration: words * MS_A_WORD };
    });
};

/** The rules in the order in which they are told: what concerns this member, then what concerns the call. */
const RULES: Rule<Notice | Notice[]>[] = [
  unlessTold(
    change(({ currentParticipant: { live } }) => live.audio.muted, 'MIC_MUTED', 'MIC_UNMUTED'),
    'MIC_MUTED',
    'REMOTE_MIC_MUTED',
  ),
  unlessTold(
    change((sight) => ownMetadata(sight).hand, 'RAISED_HAND', 'LOWERED_HAND'),
    'LOWERED_HAND',
    'REMOTE_LOWERED_HAND',
  ),
  change((sight) => ownMetadata(sight).isRequestingRecording, 'RECORDING_REQUESTED'),
  ownPicture,
  failure('video', 'CAM_ERROR_UNMUTE', 'CAM_ERROR_MUTE'),
  change(({ isVideoLost }) => isVideoLost, 'VIDEO_DECOUPLED', 'VIDEO_COUPLED'),
  failure('audio', 'MIC_ERROR_UNMUTE', 'MIC_ERROR_MUTE'),
  ownSound,
  ownRole,
  joining,
  leaving,
  othersPicture,
  (before, after) => members(before).length > 1 && members(after).length === 1 && { key: 'CALL_ENDED' },
  requestOver,
  (before, after) =>
    !isAgreed(before) && isAgreed(after) && members(after).length > 1 && { key: 'RECORDING_ACCEPTED' },
  recording,
  chatMessage,
];

/** What a member is told when one state of the conference follows another. */
export function noticesFor(before: Sight, after: Sight, circumstances: Circumstances): Notice[] {
  // The first state and the end of a conference are no changes to tell of.
  if (!before.currentParticipant.id || !after.currentParticipant.id || after.isLeaving) return [];
  return RULES.flatMap((rule) => rule(before, after, circumstances) || []);
}
