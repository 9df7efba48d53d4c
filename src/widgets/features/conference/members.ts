import type { ConferenceState, MediaType, Participant } from '../../../protocol/conference.ts';

export const videoSender = ({ activeArea }: Pick<ConferenceState, 'activeArea'>): Participant | undefined =>
  activeArea.participants.find(({ live }) => live.video.send);

type Sessions = Partial<Pick<Participant['live'], MediaType>> | undefined;

export function isMediaConnected(live: Sessions, type: MediaType): boolean {
  const session = live?.[type];
  return Boolean(session?.isConnected && (session.send || session.receive));
}

export const isAudioConnected = (live: Sessions): boolean => isMediaConnected(live, 'audio');
export const isVideoConnected = (live: Sessions): boolean => isMediaConnected(live, 'video');

/** The call runs the 3D viewer, and this member is in it. */
export const isCadViewerJoined = (
  { activeArea }: Pick<ConferenceState, 'activeArea'>,
  { live }: Participant,
): boolean =>
  [activeArea.features, live.features].every((features) =>
    features.some(({ name }) => name === 'cad-viewer'),
  );

/** Who waits for this member's word before they may enter. */
export function waitingFor({ skills }: Participant, { waitingArea }: ConferenceState): Participant[] {
  const isAsked = skills.join_response && waitingArea.isActive && !waitingArea.isAutoAllowing;
  return isAsked ? waitingArea.participants : [];
}
