import { createConference } from '../conference.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import type { ControlInputs } from '../overlay/controlInputs.ts';

/** Whether somebody shows a picture, and it reaches this member. */
export const isVideoActive = ({ call, currentParticipant }: ConferenceSlice): boolean =>
  currentParticipant.live.video.isConnected &&
  call.activeArea.participants.some(({ live: { video } }) => video.send && !video.inProgress && !video.muted);

/** Whether the stage shows a picture of which one can take a snapshot, or light it up. */
export function hasPicture({ call, currentParticipant, service }: ControlInputs): boolean {
  const { send, muted, receive } = currentParticipant.live.video;
  const videos = call.activeArea.participants.map(({ live }) => live.video);
  const shown = service(createConference).mediaStreams.get('video', send ? 'local' : 'remote');
  return (
    ((send && !muted) || receive) &&
    videos.some((video) => video.send) &&
    !videos.some((video) => video.inProgress) &&
    Boolean(shown?.getVideoTracks().some(({ readyState, enabled }) => readyState === 'live' && enabled))
  );
}
