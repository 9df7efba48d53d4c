import type { ConferenceState, Participant, SentAction, SkillName } from '../../../../protocol/conference.ts';
import { hasPermission } from '../../../../shared/rules/permissions.ts';
import type { TextKey } from '../../../app/translations.ts';
import { isModerator, isReferent } from './roles.ts';

function rankOf(member: Participant): number {
  if (isModerator(member)) return 0;
  return isReferent(member) ? 1 : 2;
}

/** Sorts moderators first, then referents, then the others, and equals by name, capitals first. */
export const sortPresentersFirstModeratorsSecond = (a: Participant, b: Participant): number =>
  rankOf(a) - rankOf(b) || Number(a.name > b.name) - Number(a.name < b.name);

export const countText = (count: number): string => ` (${count > 99 ? '99+' : count})`;

/** The sections beside the connected members that this member gets to see. */
export function sectionsFor({ skills }: Participant, { waitingArea }: ConferenceState) {
  const moderates = Boolean(skills.moderate_participant_role);
  return { waiting: moderates && Boolean(skills.join_response) && waitingArea.isActive, left: moderates };
}

interface Situation {
  me: Participant;
  connected: Participant[];
  /** The shell can offer contacts to invite. */
  mayInvite: boolean;
}

interface CallWideAction {
  icon: string;
  label: TextKey;
  action: SentAction;
  isOffered(situation: Situation): boolean;
}

const callWideActions: CallWideAction[] = [
  {
    icon: 'group_add',
    label: 'conference.participants.invite-participant',
    action: { name: 'feature', params: { feature: 'contacts', open: true }, destination: 'me' },
    isOffered: ({ me, mayInvite }) => Boolean(me.skills.invite) && mayInvite,
  },
  {
    icon: 'mic_off',
    label: 'conference.participants.mute-other-participants',
    action: { name: 'mute_session', params: { type: 'audio' }, destination: 'others' },
    // Everybody's skill has one entry, for their own microphone.
    isOffered: ({ me, connected }) => (me.skills.mute_session?.length ?? 0) > 1 && connected.length > 1,
  },
  {
    icon: 'hand-lowered',
    label: 'conference.participants.lower-all-hands',
    action: { name: 'hand', params: { raise: false }, destination: 'all' },
    isOffered: ({ me, connected }) =>
      connected.filter((other) => hasPermission('hand', me, other)).length > 1,
  },
];

export const offeredActions = (situation: Situation): CallWideAction[] =>
  callWideActions.filter(({ isOffered }) => isOffered(situation));

/** The actions that `me` may take on one member from that member's row. */
export interface MenuOffer {
  /** The roles that the member may be given and doesn't hold yet. */
  roles: string[];
  settings: boolean;
  remove: boolean;
  mute: boolean;
}

/** The menu of a member's row, or undefined when the row has none. */
export function menuFor(me: Participant, row: Participant): MenuOffer | undefined {
  const isOwn = me.id === row.id;
  const may = (action: SkillName) => hasPermission(action, me, row);
  const mayPromote = may('moderate_participant_role');
  if (!mayPromote && !may('kick') && !hasPermission('request_remoteaccess', me, me)) return undefined;

  const notOffered = new Set<string>(['me', ...row.roles]);
  const grants = (mayPromote && me.skills.moderate_participant_role) || [];
  const { muted, inProgress } = row.live.audio;
  const offer = {
    roles: grants
      .filter(({ type, content }) => type === 'role' && !notOffered.has(content))
      .map(({ content }) => content),
    settings: !isOwn && may('request_remoteaccess'),
    remove: !isOwn && may('kick'),
    mute: !isOwn && may('mute_session') && !muted && !inProgress,
  };
  return offer.roles.length > 0 || offer.settings || offer.remove || offer.mute ? offer : undefined;
}
