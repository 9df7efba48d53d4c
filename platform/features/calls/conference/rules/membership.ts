import type { ConferenceState, Participant } from '../../../../../src/protocol/conference.ts';
import type { Party } from '../../../../../src/protocol/connection.ts';
import { holdsSkill } from '../../../../../src/shared/rules/permissions.ts';
import { fieldsOf, textOf } from '../../../../core/fieldsOf.ts';
import { isEarly, isInvitation, isOver } from '../../plan.ts';
import { about, isAdmitted, isCrowded, type Memory } from '../memory.ts';
import { firstRole, ROLES, skillsOf } from '../skills.ts';
import { standingOf, tieOf } from '../standing.ts';
import {
  canAnybodyAnswer,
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
import { mayShow, namesOf, WATCHING, withSession } from './media.ts';
import { agree, endLonelyRequest, openMedia, owesConsent, stopRecording } from './recording.ts';
import { noteAnswer, wasJustRefused } from './refusals.ts';
import { bySkill, everybody, oneselfWith, type Act, type Outcome, type Rules } from './rule.ts';

/** One link can bring any number of guests, and every member is told of each. */
const MOST_WAITING = 50;

/**
 * Whether the invitation still leads into the call. A scheduled call stays open past its end while somebody is in it.
 */
const leadsIn = ({ activeArea }: ConferenceState, { params, call, timestamp }: Act) =>
  isInvitation(call, params.inviteID) &&
  !(isOver(call, Date.parse(timestamp)) && activeArea.participants.length === 0);

/**
 * Whether the others expect somebody who has left to come back. If they don't, they may have put their phone aside with
 * the call still open, and have to let the person in.
 */
const isExpected = (state: ConferenceState, { sender, params, call }: Act) =>
  call.plan !== undefined ||
  // The client says this itself. A false claim gains nothing: a person who lets the line drop instead of hanging up may
  // come back, too.
  params.wasInterrupted === true ||
  // They were called again and out of reach, so a notification has led them here.
  participantIn(state, 'absentArea', sender.id)?.calledAgain === 'unreachable';

/** Whether the sender comes in with the link alone. Everybody else waits until a member lets them in. */
function entersUnasked(state: ConferenceState, act: Act) {
  const { sender, call, memory, timestamp } = act;
  const standing = standingOf({ ...act, state }, sender);
  switch (standing) {
    case 'present':
    case 'cutOff':
    case 'entering':
      return true;
    case 'removed':
    case 'waiting':
      return false;
  }
  const isOpen = state.waitingArea.isAutoAllowing === true && !isCrowded(memory);
  if (standing === 'left' && !isExpected(state, act)) return isOpen;
  const tie = tieOf(call, sender);
  if (tie === 'owner' || isEarly(call, Date.parse(timestamp))) return tie === 'owner';
  const isTrusted = tie === 'called' || (tie !== 'stranger' && !call.plan?.trainingCall);
  return isTrusted || isOpen;
}

function answerJoin(state: ConferenceState, people: Party[], isAllowedToJoin: boolean): Outcome {
  const params = { isAllowedToJoin, isAnyoneSendingVideo: isAnyoneSendingVideo(state) };
  return {
    state,
    deliver: people.map(({ id }) => ({ to: id, action: { name: 'join_response', params } })),
    admits: isAllowedToJoin ? people.map(({ id, name }) => ({ id, name })) : [],
  };
}

const newcomer = (state: ConferenceState, { sender, call, memory }: Act) =>
  newParticipant(without(state, sender.id), sender, {
    isLoggedIn: Boolean(sender.user),
    role: memory.people.get(sender.id)?.role ?? firstRole(call, sender),
  });

/**
 * Takes somebody out of the waiting area. If they had been in the call before, they stand among the absent again, and
 * can be called.
 */
function leaveDoor(state: ConferenceState, id: string, { people }: Memory): ConferenceState {
  if (!participantIn(state, 'waitingArea', id)) return state;
  const absent = people.get(id)?.absent;
  return absent ? place(state, 'absentArea', absent) : without(state, id);
}

/** Takes a member out of the call, with everything that depends on their being there. */
function depart(state: ConferenceState, id: string, act: Act): ConferenceState {
  const { memory } = act;
  about(memory, id).grants.clear();
  for (const { grants } of memory.people.values()) grants.delete(id);
  const rest = closeFeaturesOf(stopEditing(stopRecording(state, id), memory, id), memory, id);
  const member = withMetadata(participantIn(rest, 'activeArea', id)!, {
    acceptedRecording: undefined,
    mustAcceptRecording: false,
  });
  const absent = { ...member, isTimedOut: false, live: { ...member.live, features: [] } };
  return remember(endLonelyRequest(place(rest, 'absentArea', absent)), member, act, 'hang_up');
}

/**
 * Makes the call's owner a moderator when nobody can let others in. Somebody who stands in for the owner may have
 * entered with another role.
 */
function withLeader(state: ConferenceState, act: Act): ConferenceState {
  if (canAnybodyAnswer(state)) return state;
  const owner = state.activeArea.participants.find(({ id }) => {
    const { account, role } = act.memory.people.get(id) ?? {};
    // A role that a moderator gave them stays.
    return account === act.call.owner._id && !role;
  });
  return owner ? withRole(state, owner.id, 'moderator', act) : state;
}

const ANSWERING = skillsOf({ role: 'regular', isLoggedIn: true, type: 'base' }).join_response;

const mayAnswer = ({ isLoggedIn, roles }: Participant) => isLoggedIn && !roles.includes('restricted');

/**
 * Where nobody is left in a call who may let others in, all who are there say who comes in. A planned call waits for its
 * organizer.
 */
export function withDoorkeepers(state: ConferenceState, { plan }: Act['call']): ConferenceState {
  const { participants } = state.activeArea;
  const isLeftToAll = !plan && !participants.some(mayAnswer);
  const ids = participants
    .filter((member) => !mayAnswer(member) && Boolean(member.skills.join_response) !== isLeftToAll)
    .map(({ id }) => id);
  if (ids.length === 0) return state;
  const join_response = isLeftToAll ? ANSWERING : undefined;
  return changeActive(state, ids, (member) => ({ ...member, skills: { ...member.skills, join_response } }));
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
      const { sender, params, memory, call, timestamp } = act;
      if (!leadsIn(state, act)) return answerJoin(state, [sender], false);
      if (params.acceptedRecording === true) agree(state, sender.id, memory);
      if (entersUnasked(state, act)) return answerJoin(state, [sender], true);
      // This isn't shown as a refusal: clients say when the call opens.
      if (isEarly(call, Date.parse(timestamp)) && !canAnybodyAnswer(state))
        return answerJoin(leaveDoor(state, sender.id, memory), [sender], false);
      if (participantIn(state, 'waitingArea', sender.id)) return state;
      if (state.waitingArea.participants.length >= MOST_WAITING) return answerJoin(state, [sender], false);
      const absent = participantIn(state, 'absentArea', sender.id);
      if (absent) about(memory, sender.id).absent = absent;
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
      return answerJoin(leaveDoor(state, id, act.memory), [guest], params.isAllowedToJoin === true);
    },
  },

  join_cancel: {
    may: 'at the door',
    does: (state, { sender, memory }) => leaveDoor(state, sender.id, memory),
  },

  join_auto_allow: {
    may: (actor) => holdsSkill('join_response', actor),
    does(state, { params, memory }) {
      const isAutoAllowing = params.isAllowedToAutoJoin === true;
      const changed: ConferenceState = { ...state, waitingArea: { ...state.waitingArea, isAutoAllowing } };
      if (!isAutoAllowing) return changed;
      // People whom a moderator removed still have to be let in one by one.
      const welcome = changed.waitingArea.participants.filter(({ id }) => !memory.people.get(id)?.wasRemoved);
      const opened = welcome.reduce((next, { id }) => leaveDoor(next, id, memory), changed);
      return answerJoin(opened, welcome, true);
    },
  },

  join: {
    may: 'at the door',
    does(state, act) {
      const { sender, params, memory } = act;
      if (!isAdmitted(memory, sender.id)) return state;
      const preferences = fieldsOf(params.preferences);
      Object.assign(about(memory, sender.id), {
        account: sender.user?._id,
        wasDropped: false,
        wasRemoved: false,
        absent: undefined,
        firstMedia: {
          isAudioMuted: preferences.isAudioMuted === true,
          isVideoMuted: preferences.isVideoMuted !== false,
          videoCodecs: namesOf(preferences.videoCodecs),
        },
      });
      const fresh = newcomer(state, act);
      const present = participantIn(state, 'activeArea', sender.id);
      const { persistences, live } = present ?? participantIn(state, 'absentArea', sender.id) ?? fresh;
      const capabilities = { canUseFlashlight: fieldsOf(params.capabilities).canUseFlashlight === true };
      const member = withMetadata(
        { ...fresh, capabilities, persistences, live: { ...fresh.live, capabilities, files: live.files } },
        { color: live.metadata.color },
      );
      const placed = place(state, 'activeArea', member);
      // A client that lost its state joins again without having left.
      return openMedia(present ? placed : remember(placed, sender, act, 'join'), sender.id, memory);
    },
  },

  hang_up: {
    may: 'at the door',
    does: (state, act) =>
      participantIn(state, 'activeArea', act.sender.id)
        ? withLeader(depart(state, act.sender.id, act), act)
        : leaveDoor(state, act.sender.id, act.memory),
  },

  timeout: {
    may: 'at the door',
    does(state, act) {
      const { sender, params, memory } = act;
      const isTimedOut = params.isTimedOut === true;
      const absent = participantIn(state, 'absentArea', sender.id);
      if (!absent) return changeActive(state, [sender.id], (member) => ({ ...member, isTimedOut }));
      const remembered = about(memory, sender.id);
      if (!remembered.wasDropped || !isAdmitted(memory, sender.id) || isTimedOut) return state;
      remembered.wasDropped = false;
      // Another may have taken the picture over meanwhile.
      const member = isAnyoneSendingVideo(state) ? withSession(absent, 'video', WATCHING) : absent;
      const back = remember(place(state, 'activeArea', member), member, act, 'join');
      return owesConsent(back, sender.id, memory) ? openMedia(back, sender.id, memory) : back;
    },
  },

  kick: {
    may: bySkill('kick'),
    does(state, act) {
      const { targets, memory } = act;
      for (const id of targets) Object.assign(about(memory, id), { wasRemoved: true, admittedAs: undefined });
      return {
        state: targets.reduce((next, id) => depart(next, id, act), state),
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
