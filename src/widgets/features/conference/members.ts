import type {
  ConferenceFeature,
  ConferenceState,
  MediaType,
  Participant,
  SentAction,
} from '../../../protocol/conference.ts';
import { holdsSkill } from '../../../shared/rules/permissions.ts';

export const videoSender = ({ activeArea }: Pick<ConferenceState, 'activeArea'>): Participant | undefined =>
  activeArea.participants.find(({ live }) => live.video.send);

export const isRecorded = ({ activeArea }: Pick<ConferenceState, 'activeArea'>): boolean =>
  activeArea.participants.some(({ live }) => live.metadata.isRecording);

type Sessions = Partial<Pick<Participant['live'], MediaType>> | undefined;

export function isMediaConnected(live: Sessions, type: MediaType): boolean {
  const session = live?.[type];
  return Boolean(session?.isConnected && (session.send || session.receive));
}

export const isAudioConnected = (live: Sessions): boolean => isMediaConnected(live, 'audio');
export const isVideoConnected = (live: Sessions): boolean => isMediaConnected(live, 'video');

/**
 * Whether a member is unmuted and not connected to the call's sound yet, so that nobody hears them. The AR view carries
 * the sound by itself.
 */
export const isSoundAwaited = (
  { audio }: Pick<Participant['live'], 'audio'>,
  { activeArea }: Pick<ConferenceState, 'activeArea'>,
): boolean =>
  !audio.muted &&
  !audio.isConnected &&
  !audio.isDecoupled &&
  !(activeArea.ar || activeArea.features.some(({ name }) => name === 'ar'));

/** Whether the call runs the 3D viewer, and this member is in it. */
export const isCadViewerJoined = (
  { activeArea }: Pick<ConferenceState, 'activeArea'>,
  { live }: Participant,
): boolean =>
  [activeArea.features, live.features].every((features) =>
    features.some(({ name }) => name === 'cad-viewer'),
  );

/** The guests who wait until this member lets them in. */
export function waitingFor({ skills }: Participant, { waitingArea }: ConferenceState): Participant[] {
  return skills.join_response && waitingArea.isActive ? waitingArea.participants : [];
}

/** The ids of the members who left, when there are fewer members than before. */
export function departed(
  before: Pick<ConferenceState, 'activeArea'>,
  after: Pick<ConferenceState, 'activeArea'>,
): string[] {
  const [former = [], present = []] = [before, after].map(({ activeArea }) =>
    activeArea.participants.map(({ id }) => id),
  );
  return present.length < former.length ? former.filter((id) => !present.includes(id)) : [];
}

/** How a member enters a feature that is open in the call. */
export const joinAction = ({ name, mode, data }: ConferenceFeature, member: Participant): SentAction => ({
  name: 'join_feature',
  params: {
    feature: name,
    mode: mode === 'interactive' && holdsSkill('feature', member) ? mode : 'spectator',
    data,
  },
  destination: 'me',
});
