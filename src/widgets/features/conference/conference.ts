import { createMediaStreamService } from '../../../media/streams.ts';
import type {
  ActionName,
  ConferenceState,
  DeliveredAction,
  DeliveredName,
  SentAction,
} from '../../../protocol/conference.ts';
import { events, subscription } from '../../../shared/events.ts';
import type { Action } from '../../app/slice.ts';
import type { Widgets } from '../../app/widgets.ts';
import { conferenceSlice } from './conferenceSlice.ts';

type Needs = Pick<Widgets, 'shellBridge' | 'socketService' | 'widgetsStore' | 'settingsActions' | 'frame'>;

/** Returns a promise only when there is something to wait for. */
type LastTask = () => Promise<unknown> | void;

export type ConferenceService = ReturnType<typeof createConference>;

/**
 * This client's part in a conference: sends its actions, mirrors the state that the server owns, and does what shell
 * and server ask. It exists from the app's start, for they speak before a screen is there to listen.
 */
export function createConference({
  shellBridge,
  socketService,
  widgetsStore: { dispatch, getState },
  settingsActions,
  frame,
}: Needs) {
  const sent = events<{ [Name in ActionName]: SentAction<Name> }>();
  const received = events<{ [Name in DeliveredName]: DeliveredAction<Name> }>();
  const lastTasks = new Set<LastTask>();
  const mediaStreams = createMediaStreamService({
    onScreenShareEnded: (type) =>
      sendConferenceAction({ name: 'mute_session', params: { type }, destination: 'me' }),
  });
  /** What this client joined with, until it hangs up. */
  let joined: SentAction | undefined;
  let hasHungUp = false;

  const current = () => conferenceSlice.of(getState());

  function sendConferenceAction(action: SentAction): void {
    const envelope = {
      callID: current().call.callID,
      action: { ...action, timestamp: new Date().toISOString() },
    };
    console.debug(`⬆ ${action.name}`);
    sent.send(action.name, action);
    socketService.emit('conference:action-request', envelope);
    shellBridge.send('conference:react-conference-action', envelope);
  }

  function requestCompleteState(): void {
    socketService.emit('conference:request-state-complete', { callID: current().call.callID });
  }

  function addConferenceInformation(information: Partial<Pick<ConferenceState, 'callID' | 'inviteID'>>) {
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_INFORMATION', information));
  }

  function joinConference(): void {
    if (joined || !current().call.callID) return;
    const { mediaPreferences, mediaCodecs, deviceCapabilities, serviceID } = getState().settings;
    const { isAudioMuted, isVideoMuted } = mediaPreferences;
    joined = {
      name: 'join',
      params: {
        preferences: { isAudioMuted, isVideoMuted, videoCodecs: mediaCodecs.video, audioCodecs: [] },
        capabilities: { canUseFlashlight: deviceCapabilities.canUseFlashlight },
        serviceID,
      },
      destination: 'me',
    };
    sendConferenceAction(joined);
    requestCompleteState();
    // The next call starts from the defaults.
    dispatch(settingsActions.resetMediaPreferences());
  }

  function hangupConference(): void {
    if (hasHungUp) return;
    hasHungUp = true;
    joined = undefined;
    for (const task of lastTasks) void task();
    sendConferenceAction({ name: 'hang_up', params: {}, destination: 'me' });
    mediaStreams.removeStreams();
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_RESET'));
  }

  function apply(update: Action): void {
    const wasTimedOut = current().currentParticipant.isTimedOut;
    dispatch(update);
    const { call, currentParticipant } = current();
    if (call.hasEnded) return hangupConference();
    if (currentParticipant.isTimedOut && !wasTimedOut) tellPresence();
  }

  const tellPresence = () =>
    sendConferenceAction({ name: 'timeout', params: { isTimedOut: false }, destination: 'me' });

  socketService.on('conference:state-complete', (update) => {
    // One that comes after the hang-up would open the camera again.
    if (joined && update.state.callID === current().call.callID) {
      apply(
        conferenceSlice.action('CONFERENCE/CONFERENCE_STATE_COMPLETE', {
          ...update,
          socketUser: socketService.user,
        }),
      );
    }
  });

  socketService.on('conference:state-partial', (update) => {
    if (!joined) return;
    const { version } = current().call;
    const isNext = version === 0 || (version !== null && version + 1 === update.version);
    if (!isNext) return requestCompleteState();
    apply(
      conferenceSlice.action('CONFERENCE/CONFERENCE_STATE_PARTIAL', {
        ...update,
        socketUser: socketService.user,
      }),
    );
  });

  socketService.on('conference:action-response', (action) => {
    console.debug(`⬇ ${action.name}`);
    received.send(action.name, action);
  });

  /** Hands the call that this client was let into over to the shell. */
  function enterCall(params: { isAnyoneSendingVideo?: boolean }): void {
    // One member at a time shows a picture.
    if (params.isAnyoneSendingVideo) dispatch(settingsActions.saveMediaPreferences({ isVideoMuted: true }));
    const { callID, inviteID, sip } = current().call;
    const { id, name } = socketService.user;
    const user = { id: id ?? '', name };
    shellBridge.send('conference:join-call', {
      callID,
      user,
      activeCall: { fsRoomNumber: sip.rooms.audio, defaultInvitationID: inviteID, participants: user },
    });
  }

  shellBridge.on('conference-information', ({ callID }) => {
    hasHungUp = false;
    addConferenceInformation({ callID });
  });

  const leave = () => {
    if (joined) hangupConference();
  };
  shellBridge.on('conference:hang-up', leave);
  shellBridge.on('conference:cleanup', () => mediaStreams.removeStreams());
  shellBridge.on('conference:end-stream', ({ type }) => mediaStreams.lendLocalStreams(type));
  shellBridge.on('mediastream:save-stream', ({ type, stream }) => {
    mediaStreams.registerStream(type, 'local', Object.assign(stream, { isExternal: true }));
  });
  // Not before: a person who is asked may still stay.
  frame.addEventListener('pagehide', leave);

  socketService.on('disconnect', () => {
    if (!joined) return;
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_DECOUPLE'));
    mediaStreams.removeStreams();
    dispatch(settingsActions.invalidateMediaServerInformation());
  });

  // The shell's connection is registered again.
  shellBridge.on('register', () => {
    if (!joined) return;
    if (current().call.version === null) sendConferenceAction(joined);
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_COUPLE'));
    tellPresence();
    // The state comes first, so that the sessions are dialled once, in the right direction.
    requestCompleteState();
    sendConferenceAction({ name: 'request_media_information', params: {}, destination: 'me' });
  });

  return {
    sendConferenceAction,
    addConferenceInformation,
    enterCall,
    joinConference,
    hangupConference,
    /** `task` runs on every way out, while the state is still there. Leaving waits a few seconds for its promise. */
    beforeLeaving: (task: LastTask, options?: { signal?: AbortSignal }) =>
      subscription(options, () => {
        lastTasks.add(task);
        return () => lastTasks.delete(task);
      }),
    mediaStreams,
    /** The actions that this client sends, by name, each as it is sent. */
    sent: { on: sent.on },
    /** The actions that the server delivers, by name. */
    received: { on: received.on },
  };
}
