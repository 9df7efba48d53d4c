import { captureDevices } from '../../../media/captureDevices.ts';
import { createMediaStreamService } from '../../../media/streams.ts';
import type { JoinCallMessage } from '../../../protocol/bridge.ts';
import type {
  ActionName,
  ConferenceState,
  DeliveredAction,
  DeliveredName,
  SentAction,
} from '../../../protocol/conference.ts';
import { events } from '../../../shared/events.ts';
import type { Action } from '../../app/store/slice.ts';
import type { Widgets } from '../../app/widgets.ts';
import { conferenceSlice, type ConferenceInformation, type ConferenceSlice } from './conferenceSlice.ts';
import { createLeaving } from './leaving.ts';
import { departed } from './members.ts';
import { trace } from './trace.ts';

type Needs = Pick<
  Widgets,
  'createLogger' | 'platformService' | 'shellBridge' | 'socketService' | 'widgetsStore' | 'settingsActions'
>;

export type ConferenceService = ReturnType<typeof createConference>;

/**
 * This client's part in a conference: joins and leaves, sends its actions and mirrors the state that the server owns.
 * It exists from the app's start, for shell and server speak before a screen is there to listen.
 */
export function createConference({
  createLogger,
  platformService,
  shellBridge,
  socketService,
  widgetsStore: { dispatch, getState },
  settingsActions,
}: Needs) {
  const sent = events<{ [Name in ActionName]: SentAction<Name> }>();
  const received = events<{ [Name in DeliveredName]: DeliveredAction<Name> }>();
  const states = events<{ complete: ConferenceState; caughtUp: void }>();
  const leaving = createLeaving(createLogger('Conference Main'));
  const mediaStreams = createMediaStreamService({
    devices: captureDevices(platformService),
    onScreenShareEnded: (type) =>
      sendConferenceAction({ name: 'mute_session', params: { type }, destination: 'me' }),
  });
  /** What this client joined with, until it hangs up. */
  let joined: SentAction | undefined;
  let hasLeft = false;
  /** The line was lost, and the state hasn't come since. */
  let isBehind = false;
  /** The action that was sent last, until the state changes. */
  let clientActionRequest: SentAction | undefined;

  const current = () => conferenceSlice.of(getState());

  function sendConferenceAction(action: SentAction): void {
    const envelope = {
      callID: current().call.callID,
      action: { ...action, timestamp: new Date().toISOString() },
    };
    trace('⬆', action);
    sent.send(action.name, action);
    clientActionRequest = action;
    // A message that went out now would overtake those that the dead line has swallowed. All of them go out together, in
    // order, once the state is back.
    const isKept = joined && action.name === 'chat' && isBehind;
    if (!isKept) socketService.emit('conference:action-request', envelope);
    shellBridge.send('conference:react-conference-action', envelope);
  }

  function requestCompleteState(): void {
    socketService.emit('conference:request-state-complete', { callID: current().call.callID });
  }

  function addConferenceInformation(information: ConferenceInformation) {
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_INFORMATION', information));
  }

  function joinConference(): void {
    if (joined || !current().call.callID) return;
    const { callID = current().call.callID } = getState().settings.mediaPreferences;
    // A member who was rung hasn't passed the lobby. What was chosen in the lobby of another call must not turn the
    // camera on.
    if (callID !== current().call.callID) dispatch(settingsActions.resetMediaPreferences());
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

  /**
   * Leaves the conference, however that comes about. The devices are switched off at once, and `lastWord` runs when the
   * remaining work is done.
   */
  function leave(lastWord: () => void): void {
    if (hasLeft) return;
    hasLeft = true;
    joined = undefined;
    const isWaiting = leaving.begin(() => {
      mediaStreams.removeStreams();
      lastWord();
    });
    if (!isWaiting) return;
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_LEAVE'));
    mediaStreams.removeLocalStreams();
  }

  const resetConferenceState = () => dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_RESET'));

  const hangupConference = () =>
    leave(() => {
      sendConferenceAction({ name: 'hang_up', params: {}, destination: 'me' });
      resetConferenceState();
    });

  /** While the AR view carries the sound, it has to be told of a mute. */
  function reportAudio({ call, currentParticipant }: ConferenceSlice, next: ConferenceSlice): void {
    const before = currentParticipant.live.audio;
    const { muted, inProgress } = next.currentParticipant.live.audio;
    const isNews = muted !== before.muted || inProgress !== before.inProgress;
    if (!isNews || !call.activeArea.features.some(({ name }) => name === 'ar')) return;
    shellBridge.send('conference:state-change', {
      state: { audio: { muted, inProgress } },
      version: next.call.version ?? 0,
    });
  }

  function apply(update: Action): void {
    const before = current();
    dispatch(update);
    const { call, currentParticipant } = current();
    reportAudio(before, current());
    if (call.hasEnded) return hangupConference();
    if (currentParticipant.isTimedOut && !before.currentParticipant.isTimedOut) tellPresence();
    for (const id of departed(before.call, call)) conferenceCacheClearRemoteaccess({ id });
  }

  const conferenceCacheClearRemoteaccess = (member: { id: string }) =>
    dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_CACHE_REMOTEACCESS_CLEAR', member));

  const tellPresence = () =>
    sendConferenceAction({ name: 'timeout', params: { isTimedOut: false }, destination: 'me' });

  socketService.on('disconnect', () => (isBehind = Boolean(joined)));

  socketService.on('conference:state-complete', (update) => {
    // A state that comes after the hang-up would open the camera again.
    if (!joined || update.state.callID !== current().call.callID) return;
    const wasBehind = isBehind;
    isBehind = false;
    apply(
      conferenceSlice.action('CONFERENCE/CONFERENCE_STATE_COMPLETE', {
        ...update,
        ownIds: socketService.ids,
      }),
    );
    if (!joined) return;
    states.send('complete', current().call);
    if (wasBehind) states.send('caughtUp');
  });

  socketService.on('conference:state-partial', (update) => {
    if (!joined) return;
    const { version } = current().call;
    const isNext = version === 0 || (version !== null && version + 1 === update.version);
    if (!isNext) return requestCompleteState();
    clientActionRequest = undefined;
    apply(
      conferenceSlice.action('CONFERENCE/CONFERENCE_STATE_PARTIAL', {
        ...update,
        ownIds: socketService.ids,
      }),
    );
  });

  /**
   * Whether the action may be carried out. Nobody changes this member's devices without their consent, even if the
   * server lets such an action through.
   */
  function isObeyed({ name, params: { originId } }: DeliveredAction): boolean {
    const { currentParticipant, remoteAccessList } = current();
    return (
      name !== 'change_device' || !originId || [currentParticipant.id, ...remoteAccessList].includes(originId)
    );
  }

  socketService.on('conference:action-response', (delivered) => {
    const action: DeliveredAction = Object.assign({}, delivered, { params: delivered.params ?? {} });
    trace('⬇', action);
    if (isObeyed(action)) received.send(action.name, action);
  });

  received.on('kick_response', ({ params: { userToKick } }) => {
    if (!joined || userToKick !== current().currentParticipant.id) return;
    const message = joinCallMessage();
    leave(() => {
      resetConferenceState();
      shellBridge.send('conference:kick_response', message);
    });
  });

  function joinCallMessage(): JoinCallMessage {
    const { callID, inviteID, sip } = current().call;
    const { id, name } = socketService.user;
    const user = { id: id ?? '', name };
    return {
      callID,
      user,
      activeCall: { fsRoomNumber: sip.rooms.audio, defaultInvitationID: inviteID, participants: user },
    };
  }

  /** Hands the call that this client was let into over to the shell. */
  function enterCall(params: { isAnyoneSendingVideo?: boolean }): void {
    // One member at a time shows a picture.
    if (params.isAnyoneSendingVideo) dispatch(settingsActions.saveMediaPreferences({ isVideoMuted: true }));
    dispatch(settingsActions.saveMediaPreferences({ callID: current().call.callID }));
    shellBridge.send('conference:join-call', joinCallMessage());
  }

  shellBridge.on('conference-information', (information) => {
    hasLeft = false;
    addConferenceInformation(information);
  });

  return {
    sendConferenceAction,
    addConferenceInformation,
    enterCall,
    joinConference,
    hangupConference,
    /** `task` runs on every way out, while the state is still there. Leaving waits a few seconds for its promise. */
    beforeLeaving: leaving.addTask,
    /** Hangs up when the page closes, and nothing can be waited for. */
    hangUpNow(): void {
      if (joined) hangupConference();
      leaving.stopWaiting();
    },
    /** Whether this client has joined and hasn't begun to leave. */
    isJoined: () => Boolean(joined),
    /** Whether the state is still to come after a lost line. Chat messages wait for it. */
    isBehind: () => isBehind,
    /** Says again that this client is there, on a connection that is back. */
    rejoinConference(): void {
      // The server may never have got the `join`.
      if (joined && current().call.version === null) sendConferenceAction(joined);
      tellPresence();
    },
    requestCompleteState,
    clientActionRequest: () => clientActionRequest,
    /** Tells of each complete state, once it is stored, and of the first one after a lost line once more. */
    states: { on: states.on },
    mediaStreams,
    /** Tells of the actions that this client sends, by name, each as it is sent. */
    sent: { on: sent.on },
    /** Tells of the actions that the server delivers, by name. */
    received: { on: received.on },
  };
}
