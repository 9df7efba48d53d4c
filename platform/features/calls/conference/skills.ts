/*
 * Works out what a participant may do in a call, and towards whom. `skillsOf` tests each entry of
 * a table of grants against the participant's role, login and type of conference, and merges those
 * that hold into one map from skill to targets. Grants add up and none takes anything away. The
 * role for a first entry is chosen separately, from the call's owner and plan.
 */
import type {
  ConferenceState,
  Participant,
  ParticipantRole,
  Skill,
  SkillName,
} from '../../../../src/protocol/conference.ts';
import type { StoredCall } from '../table.ts';
import { isOwner, type Identity } from './standing.ts';

export const ROLES: ParticipantRole[] = ['moderator', 'regular', 'restricted'];

interface Holder {
  role: ParticipantRole;
  isLoggedIn: boolean;
  /** The type of the conference. */
  type: ConferenceState['type'];
}

interface Grant {
  holds(holder: Holder): boolean;
  towardsOneself: SkillName[];
  towardsAllRoles?: SkillName[];
}

const GRANTS: Grant[] = [
  {
    // For a restricted participant this is the only grant that holds, logged in or not.
    holds: () => true,
    towardsOneself: [
      'mute_session',
      'unmute_session',
      'hand',
      'flashlight',
      'hide_history_entry',
      'show_history_entry',
    ],
  },
  {
    holds: ({ role }) => role !== 'restricted',
    towardsOneself: ['claim_session', 'share_screen', 'pointer', 'publish_snapshot', 'feature'],
    towardsAllRoles: ['flashlight'],
  },
  {
    holds: ({ role, isLoggedIn }) => role !== 'restricted' && isLoggedIn,
    towardsOneself: [
      'invite',
      'request_recording',
      'record',
      'problem_report',
      'conference_notes_edit',
      'conference_notes_save',
      // The clients show a menu on the rows of other members only to somebody with this skill.
      'request_remoteaccess',
    ],
    towardsAllRoles: [
      'join_response',
      'access_participant_details',
      'request_remoteaccess',
      'problem_report',
    ],
  },
  {
    // Login isn't tested here: a moderator without an account may kick, but gets neither `invite`
    // nor `join_response`, which come from the grant above.
    holds: ({ role }) => role === 'moderator',
    towardsOneself: ['skin_moderator'],
    towardsAllRoles: ['moderate_participant_role', 'kick', 'mute_session', 'hand'],
  },
  { holds: ({ role, type }) => role === 'regular' && type === 'training', towardsOneself: ['skin_referent'] },
];

/**
 * A skill that no grant gives is missing from the result rather than present with an empty list.
 */
export function skillsOf(holder: Holder): Participant['skills'] {
  const skills: Participant['skills'] = {};
  const add = (names: SkillName[], roles: string[]) => {
    const entries: Skill = roles.map((content) => ({ type: 'role', content }));
    // Appending keeps what an earlier grant gave: a moderator's `mute_session` starts as `me` and
    // ends as `me`, `moderator`, `regular`, `restricted`.
    for (const name of names) skills[name] = [...(skills[name] ?? []), ...entries];
  };
  for (const { holds, towardsOneself, towardsAllRoles = [] } of GRANTS) {
    if (!holds(holder)) continue;
    add(towardsOneself, ['me']);
    add(towardsAllRoles, ROLES);
  }
  return skills;
}

/** The role with which somebody first enters a call. */
export const firstRole = (call: Pick<StoredCall, 'owner' | 'plan'>, person: Identity): ParticipantRole =>
  isOwner(call, person) ? 'moderator' : call.plan?.trainingCall ? 'restricted' : 'regular';
