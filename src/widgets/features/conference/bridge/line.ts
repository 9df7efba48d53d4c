import { isIrreplaceable } from '../../../../media/streams.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

type Needs = Pick<
  Widgets,
  'createLogger' | 'line' | 'service' | 'settingsActions' | 'socketService' | 'widgetsStore'
>;

/** Lets the media rest while the socket is gone, and takes the conference up again when it is back. */
export function followLine({
  createLogger,
  line,
  service,
  settingsActions,
  socketService,
  widgetsStore: { dispatch, getState },
}: Needs): void {
  const conference = service(createConference);
  const { isJoined, mediaStreams, sendConferenceAction } = conference;
  const logger = createLogger('Conference Actions');

  socketService.on('disconnect', () => {
    logger.info('Disconnected via socket disconnect event, invalidating media server information.');
    if (!isJoined()) return;
    const { live } = conferenceSlice.of(getState()).currentParticipant;
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_DECOUPLE'));
    for (const type of ['audio', 'video'] as const) {
      const held = mediaStreams.get(type);
      // A device that the member has just switched on may still be opening. It is used once it answers.
      const isAsked = !held && live[type].muted && mediaStreams.devices[type].get() === 'opening';
      // Devices open again by themselves; a screen or a handed-over stream would be gone for good.
      const source = isAsked || isIrreplaceable(held) ? 'remote' : undefined;
      mediaStreams.removeStreams({ type, source });
    }
    dispatch(settingsActions.invalidateMediaServerInformation());
  });

  line.onBack(() => {
    if (!isJoined()) return;
    logger.info('Connected via Angular register event, requesting new media server information.');
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_COUPLE'));
    conference.rejoinConference();
    // The state comes first, so that the sessions are dialled once, in the right direction.
    conference.requestCompleteState();
    sendConferenceAction({ name: 'request_media_information', params: {}, destination: 'me' });
  });
}
