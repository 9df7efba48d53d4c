import type { MediaConstraintsUpdate } from '../../../../protocol/bridge.ts';
import type { MediaType } from '../../../../protocol/conference.ts';
import { OPEN_VIDEO_CODECS } from '../../../../shared/rules/codecs.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { voicesOf } from '../recording/voicesOf.ts';
import type { SendOwnAction } from '../sessions/sendOwnAction.ts';
import { reportLiveMedia } from './liveMedia.ts';

type Needs = Pick<Widgets, 'createLogger' | 'frame' | 'service' | 'shellBridge' | 'widgetsStore'>;

const TYPES: MediaType[] = ['audio', 'video'];

/** The device that a constraint names, if it names one. */
function deviceIdOf(constraint: MediaStreamConstraints[MediaType]): unknown {
  if (typeof constraint === 'boolean') return 'default';
  const named = constraint?.deviceId || constraint?.facingMode;
  return typeof named === 'object' && 'exact' in named ? named.exact : named;
}

function shownStream(id: string): MediaStream | undefined {
  const element = document.getElementById(id);
  const source = element instanceof HTMLMediaElement ? element.srcObject : null;
  return source && 'getTracks' in source ? source : undefined;
}

/** Does what the shell asks of the conference. */
export function hearShell({ createLogger, frame, service, shellBridge, widgetsStore }: Needs): void {
  const { hangupConference, hangUpNow, isJoined, mediaStreams, sendConferenceAction, sent } =
    service(createConference);
  const logger = createLogger('Conference Actions');
  const sendOwnAction: SendOwnAction = (action) => sendConferenceAction({ ...action, destination: 'me' });
  const toggleProblemReport = (isOpen: boolean) =>
    widgetsStore.dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_PROBLEM_REPORT_TOGGLE', isOpen));

  function reportLocalDeviceChange({ mediaConstraints }: MediaConstraintsUpdate): void {
    const { devices } = conferenceSlice.of(widgetsStore.getState()).currentParticipant.live.metadata;
    for (const type of TYPES) {
      const deviceId = deviceIdOf(mediaConstraints?.[type]?.[type]);
      if (!deviceId || typeof deviceId !== 'string' || !devices[type] || devices[type] === deviceId) continue;
      const content = type === 'audio' ? 'microphone' : 'stream';
      sendOwnAction({ name: 'change_device', params: { type, content, deviceId, label: '' } });
    }
  }

  function cleanupConferenceMedia(): void {
    try {
      const streams = [
        ...TYPES.map((type) => mediaStreams.get(type)),
        ...['main-video', 'conference-audio'].map(shownStream),
      ];
      let count = 0;
      for (const track of streams.flatMap((stream) => stream?.getTracks() ?? [])) {
        if (track.readyState !== 'ended') count++;
        track.stop();
      }
      mediaStreams.removeStreams();
      logger.info(
        count > 0
          ? `React: Stopped ${count} non-ended tracks via angular cleanup event.`
          : 'React: Would have stopped all non-ended tracks via angular cleanup event, but all tracks are already stopped.',
      );
    } catch (error) {
      logger.error(
        'React: Error while trying to stop all non-ended tracks before leaving conference state. Reloading the app.',
        error,
      );
      frame.removeEventListener('pagehide', leaveOnUnload);
      shellBridge.send('reload-app');
    }
  }

  reportLiveMedia({ service, shellBridge, widgetsStore });

  const leaveOnUnload = () => hangUpNow();
  // `beforeunload` would be too early: a person who is asked may still stay.
  frame.addEventListener('pagehide', leaveOnUnload);

  shellBridge.on('conference:hang-up', () => {
    if (!isJoined()) return;
    logger.info('From Angular: Hang-Up');
    hangupConference();
  });
  shellBridge.on('conference:cleanup', cleanupConferenceMedia);
  shellBridge.on('settings:media-constraints', reportLocalDeviceChange);

  shellBridge.on('mediastream:save-stream', ({ type, stream }) => {
    mediaStreams.registerStream(type, 'local', Object.assign(stream, { isExternal: true }));
  });
  shellBridge.on('mediastream:lend-voices', ({ take }) => take(voicesOf(mediaStreams)));
  shellBridge.on('conference:unmute-stream', ({ type }) =>
    sendOwnAction({ name: 'unmute_session', params: { type, content: 'stream', codecs: OPEN_VIDEO_CODECS } }),
  );
  shellBridge.on('conference:end-stream', ({ type, source }) => {
    if (source !== 'remote') mediaStreams.lendLocalStreams(type);
  });
  shellBridge.on('conference:mute-stream', ({ type }) => {
    mediaStreams.removeStreams({ type });
    sendOwnAction({ name: 'mute_session', params: { type } });
  });
  shellBridge.on('conference:couple-session', ({ type }) =>
    sendOwnAction({ name: 'couple_session', params: { type } }),
  );
  shellBridge.on('conference:decouple-session', ({ type }) =>
    sendOwnAction({ name: 'decouple_session', params: { type } }),
  );

  shellBridge.on('conference:feature', ({ feature, open, mode, data }) =>
    sendOwnAction({ name: 'feature', params: { feature, open, mode, data } }),
  );
  shellBridge.on('conference:join-feature', ({ feature, mode, data }) =>
    sendOwnAction({ name: 'join_feature', params: { feature, mode, data } }),
  );
  shellBridge.on('conference:feature-close', ({ feature }) => {
    if (isJoined()) sendOwnAction({ name: 'feature', params: { feature, open: false } });
  });
  shellBridge.on('angular:conference:action', (action) => {
    logger.info(`Received angular conference action => ${action.name}`);
    if (action.name === 'hang_up' && isJoined()) hangupConference();
    else sendConferenceAction(action);
  });

  shellBridge.on('conference:problem-report', () => toggleProblemReport(true));
  sent.on('problem_report', () => toggleProblemReport(false));
  sent.on('problem_report_abort', () => toggleProblemReport(false));
}
