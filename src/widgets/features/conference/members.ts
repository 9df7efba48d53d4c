import type { ConferenceState, MediaType, Participant } from '../../../protocol/conference.ts';

export const videoSender = ({ activeArea }: Pick<ConferenceState, 'activeArea'>): Participant | undefined =>
  activeArea.participants.find(({ live }) => live.video.send);

export const isMediaConnected = ({ live }: Participant, type: MediaType): boolean =>
  live[type].isConnected && (live[type].send || live[type].receive);

/** Who waits for this member's word before they may enter. */
export function waitingFor({ skills }: Participant, { waitingArea }: ConferenceState): Participant[] {
  const isAsked = skills.join_response && waitingArea.isActive && !waitingArea.isAutoAllowing;
  return isAsked ? waitingArea.participants : [];
}
