import type { ConferenceState, Participant } from '../../../../../src/protocol/conference.ts';
import type { Party } from '../../../../../src/protocol/connection.ts';
import { holdsSkill } from '../../../../../src/shared/rules/permissions.ts';
import { fieldsOf, textOf } from '../../../../core/fieldsOf.ts';
import { isInvitation, isOver } from '../../plan.ts';
import { about } from '../memory.ts';
import { firstRole, ROLES, skillsOf } from '../skills.ts';
import {
  changeActive,
  isAnyoneSendingVideo,
  newParticipant,
  participantIn,
  place,
  withMetadata,
  without,
} from '../state.ts';
import { stopEditing } from './collaboration.ts';
import { closeFeaturesOf } from './features.ts';
import { remember } from './history.ts';
import { mayShow, namesOf, showVideo, WATCHING, withSession } from './media.ts';
import { stopRecording } from './recording.ts';
import { noteAnswer, wasJustRefused } from './refusals.ts';
import { bySkill, everybody, oneselfWith, type Act, type Outcome, type Rules } from './rule.ts';

/** One link makes as many guests as somebody likes, and everybody hears of each. */
const MOST_WAITING = 50;

/** A scheduled call opens early for its owner, and stays open past its end while somebody is in it. */
function isDoorOpen({ activeArea }: ConferenceState, { sender, params, call, timestamp }: Act) {
  const now = Date.parse(timestamp);
  const isEarly = now < (call.plan?.unlockDate ?? 0) && sender.id !== call.owner.email;
  const isLate = isOver(call, now) && activeArea.participants.length === 0;
  return isInvitation(call, params.inviteID) && !isEarly && !isLate;
}

/** Who comes in with the link alone. All others wait for a member's word. */
function entersUnasked(
  { waitingArea }: ConferenceState,
  { sender, call, memory, isAdmitted, isCrowded }: Act,
) {
  if (isAdmitted) return true;
  if (memory.members.get(sender.id)?.wasRemoved) return false;
  const isCalled = Boolean(sender.serviceId) && sender.serviceId === call.calledServiceID;
  const isTrusted = call.plan?.trainingCall ? sender.id === call.owner.email : Boolean(sender.user);
  return isTrusted || isCalled || (waitingArea.isAutoAllowing && !isCrowded);
}

function answerJoin(state: ConferenceState, { id, name }: Party, isAllowedToJoin: boolean): Outcome {
  const params = { isAllowedToJoin, isAnyoneSendingVideo: isAnyoneSendingVideo(state) };
  return {
    state,
    deliver: [{ to: id, action: { name: 'join_response', params } }],
    admits: isAllowedToJoin ? { id, name } : undefined,
  };
}

const newcomer = (state: ConferenceState, { sender, call, memory }: Act) =>
  newParticipant(without(state, sender.id), sender, {
    isLoggedIn: Boolean(sender.user),
    role: memory.members.get(sender.id)?.role ?? firstRole(call, sender.id),
  });

function stopWaiting(state: ConferenceState, { sender }: Act) {
  return participantIn(state, 'waitingArea', sender.id) ? without(state, sender.id) : state;
}

/** A member goes, and with them all that hung on their being here. */
function depart(state: ConferenceState, id: string, act: Act): ConferenceState {
  const { memory } = act;
  about(memory, id).grants.clear();
  for (const { grants } of memory.members.values()) grants.delete(id);
  const rest = closeFeaturesOf(stopEditing(stopRecording(state, id), memory, id), memory, id);
  const member = withMetadata(participantIn(rest, 'activeArea', id)!, { acceptedRecording: undefined });
  const absent = { ...member, isTimedOut: false, live: { ...member.live, features: [] } };
  return remember(place(rest, 'absentArea', absent), member, act, 'hang_up');
}

/** Gives a member a role, and ends what its skills don't allow. */
function withRole(state: ConferenceState, id: string, role: Participant['roles'][number], { memory }: Act) {
  about(memory, id).role = role;
  const changed = changeActive(state, [id], (former) => {
    const member = { ...former, roles: [role], skills: skillsOf({ ...former, role, type: state.type }) };
    const { send, content } = member.live.video;
    return send && !mayShow(member, content) ? withSession(member, 'video', WATCHING) : member;
  });
  if (role !== 'restricted') return changed;
  return closeFeaturesOf(stopEditing(stopRecording(changed, id), memory, id), memory, id);
}

export const membershipRules: Rules = {
  join_request: {
    may: 'at the door',
    does(state, act) {
      const { sender } = act;
      if (!isDoorOpen(state, act)) return answerJoin(state, sender, false);
      if (entersUnasked(state, act)) return answerJoin(state, sender, true);
      if (participantIn(state, 'waitingArea', sender.id)) return state;
      if (state.waitingArea.participants.length >= MOST_WAITING) return answerJoin(state, sender, false);
      const guest = newcomer(state, act);
      return place(state, 'waitingArea', wasJustRefused(state, act) ? { ...guest, wasRefused: true } : guest);
    },
  },

  join_response: {
    may: bySkill('join_response'),
    area: 'waitingArea',
    does(state, act) {
      const {
        params,
        targets: [id = ''],
      } = act;
      const guest = participantIn(state, 'waitingArea', id)!;
      noteAnswer(id, params.isAllowedToJoin === true, act);
      return answerJoin(without(state, id), guest, params.isAllowedToJoin === true);
    },
  },

  join_cancel: { may: 'at the door', does: stopWaiting },

  join_auto_allow: {
    may: (actor) => holdsSkill('join_response', actor),
    does: (state, { params }) => ({
      ...state,
      waitingArea: { ...state.waitingArea, isAutoAllowing: params.isAllowedToAutoJoin === true },
    }),
  },

  join: {
    may: 'at the door',
    does(state, act) {
      const { sender, params, memory, isAdmitted } = act;
      if (!isAdmitted) return state;
      Object.assign(about(memory, sender.id), { wasDropped: false, wasRemoved: false });
      const { isAudioMuted, isVideoMuted, videoCodecs } = fieldsOf(params.preferences);
      const fresh = newcomer(state, act);
      const present = participantIn(state, 'activeArea', sender.id);
      const { persistences, live } = present ?? participantIn(state, 'absentArea', sender.id) ?? fresh;
      const capabilities = { canUseFlashlight: fieldsOf(params.capabilities).canUseFlashlight === true };
      const member = withMetadata(
        { ...fresh, capabilities, persistences, live: { ...fresh.live, capabilities, files: live.files } },
        { color: live.metadata.color },
      );
      const hearing = withSession(member, 'audio', {
        send: true,
        muted: isAudioMuted === true,
        content: 'microphone',
      });
      const placed = place(state, 'activeArea', hearing);
      // A client that lost its state joins again without having left.
      const joined = present ? placed : remember(placed, sender, act, 'join');
      return isVideoMuted === false && mayShow(member, 'camera') && !isAnyoneSendingVideo(joined)
        ? showVideo(joined, sender.id, 'camera', namesOf(videoCodecs))
        : joined;
    },
  },

  hang_up: {
    may: 'at the door',
    does: (state, act) =>
      participantIn(state, 'activeArea', act.sender.id)
        ? depart(state, act.sender.id, act)
        : stopWaiting(state, act),
  },

  timeout: {
    may: 'at the door',
    does(state, { sender, params, memory, isAdmitted }) {
      const isTimedOut = params.isTimedOut === true;
      const absent = participantIn(state, 'absentArea', sender.id);
      if (!absent) return changeActive(state, [sender.id], (member) => ({ ...member, isTimedOut }));
      const remembered = about(memory, sender.id);
      if (!remembered.wasDropped || !isAdmitted || isTimedOut) return state;
      remembered.wasDropped = false;
      // Another may have taken the picture over meanwhile.
      return place(
        state,
        'activeArea',
        isAnyoneSendingVideo(state) ? withSession(absent, 'video', WATCHING) : absent,
      );
    },
  },

  kick: {
    may: bySkill('kick'),
    does(state, act) {
      const { targets, memory } = act;
      for (const id of targets) about(memory, id).wasRemoved = true;
      return {
        state: targets.reduce((next, id) => depart(next, id, act), state),
        expels: targets,
        deliver: targets.flatMap((userToKick) =>
          everybody(state).map((to) => ({ to, action: { name: 'kick_response', params: { userToKick } } })),
        ),
      };
    },
  },

  moderate_participant_role: {
    may: bySkill('moderate_participant_role'),
    does(state, act) {
      const role = ROLES.find((known) => known === act.params.role);
      return role ? act.targets.reduce((next, id) => withRole(next, id, role, act), state) : state;
    },
  },

  reinvite: {
    may: oneselfWith('invite'),
    does: (state, { params }) => ({ state, reinvites: textOf(params.id) }),
  },
};
