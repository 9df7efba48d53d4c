import type { ArAction, ArFlag, ArJoinRequest, ArStateComplete } from '../../../../protocol/ar.ts';
import type { ConferenceActions } from '../../../../protocol/conference.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createNotices } from '../notices/notices.ts';
import { createDrawers } from '../overlay/drawers.ts';
import { arSlice } from './arSlice.ts';
import { arParticipant, isActiveParticipant } from './rules.ts';
import { arStartConfiguration } from './startConfiguration.ts';

type Needs = Pick<
  Widgets,
  | 'createLogger'
  | 'platformService'
  | 'restClient'
  | 'service'
  | 'shellBridge'
  | 'socketService'
  | 'widgetsStore'
>;

const STOP: ArAction = { name: 'stop_ar', params: {}, destination: 'me' };

/** Mirrors the AR state that the server owns, and starts and stops the native view by way of the shell. */
export function createArActions(needs: Needs) {
  const { createLogger, platformService, restClient, service, shellBridge, socketService } = needs;
  const { dispatch, getState } = needs.widgetsStore;
  const conference = service(createConference);
  const logger = createLogger('AR Actions');
  const held = () => arSlice.of(getState());
  const runsView = () => isActiveParticipant(getState());
  const ownVideo = () => conferenceSlice.of(getState()).currentParticipant.live.video;
  /** The codecs with which the camera sent, when the AR view has taken it from a call in which it was on. */
  let cameraCodecs: string[] | undefined;

  function noteCamera(): void {
    const { send, muted, content, codecs = [] } = ownVideo();
    cameraCodecs = send && !muted && content === 'camera' ? codecs : undefined;
  }

  /** Has to run before AR ends. Afterwards the sessions would find the view's picture gone, and give up sending. */
  function returnCamera(): void {
    const codecs = cameraCodecs;
    cameraCodecs = undefined;
    // Another member may have taken over the picture since.
    if (!codecs || !ownVideo().send) return;
    const params = { type: 'video', content: 'camera', codecs } as const;
    conference.sendConferenceAction({ name: 'unmute_session', params, destination: 'me' });
  }

  /** Changes of flags that still stand as they were. */
  let unconfirmed: { action: ArAction; flag: ArFlag }[] = [];

  function forgetConfirmed(): void {
    const { flags } = held();
    unconfirmed = unconfirmed.filter(({ flag }) => flags.some((now) => isSame(now, flag)));
  }

  function sendARAction(action: ArAction): void {
    if (action.name === 'update_flag_label' || action.name === 'delete_flag') {
      const flag = held().flags.find(({ id }) => id === action.params.id);
      if (flag) unconfirmed.push({ action, flag });
    }
    socketService.emit('arState:action-request', {
      roomID: held().roomID,
      action: { ...action, timestamp: new Date().toISOString() },
    });
    logger.info(`⬆ ${action.name}`, action.params);
  }

  const requestCompleteState = () =>
    socketService.emit('arState:request-state-complete', { roomID: held().roomID });

  function connectToArState(request: ArJoinRequest): void {
    if (request.roomID !== held().roomID) unconfirmed = [];
    dispatch(arSlice.action('JOIN_ARSTATE', request));
    socketService.emit('arState:join-request', request);
  }

  const resetARState = () => dispatch(arSlice.action('AR_RESET'));
  const forwardPointer = (point: ConferenceActions['pointer']) => shellBridge.send('ar:pointer', point);

  function stopAR(): void {
    logger.info('StopAR');
    sendARAction(STOP);
    if (runsView()) shellBridge.send('ar:stop-ar');
  }

  function toggleAR(): void {
    const server = getState().settings.fsInformation;
    if (!runsView() || !server) {
      sendARAction(STOP);
      return shellBridge.send('ar:stop-ar');
    }
    const oldActiveParticipant = held().activeParticipant ?? {};
    const metadata = { device: platformService.getDevice() };
    sendARAction({ name: 'start_ar', params: { oldActiveParticipant, metadata }, destination: 'me' });
    shellBridge.send('ar:start-ar', arStartConfiguration(getState(), server, platformService));
  }

  /** Ends an AR view that didn't start. As long as the feature is open, this member has neither sound nor picture. */
  function giveUpStart(): void {
    returnCamera();
    stopAR();
    conference.sendConferenceAction({
      name: 'feature',
      params: { feature: 'ar', open: false },
      destination: 'me',
    });
    service(createNotices).showCustomSnackbar('AR_START_FAILED');
  }

  async function initARConfig(): Promise<void> {
    try {
      dispatch(arSlice.action('AR_UPDATE_CONFIG', await restClient.call('GET /api/ar/config')));
    } catch {
      // Without a configuration AR runs with the media server's own settings.
    }
  }

  const tellView = (change: ArStateComplete) => shellBridge.send('ar:state-change', change);

  socketService.on('arState:state-partial', (update) => {
    logger.info('arState:state-partial', update.stateUpdates);
    const { version } = held();
    if (version !== 0 && version + 1 !== update.version) return requestCompleteState();
    const wasActive = runsView();
    dispatch(arSlice.action('AR_STATE_PARTIAL', update));
    forgetConfirmed();
    const state = { ...held(), version };
    if (wasActive) tellView({ state, version: update.version });
  });

  socketService.on('arState:state-complete', ({ state, version }) => {
    logger.info('arState:state-complete', state);
    if (runsView()) tellView({ state, version });
    dispatch(arSlice.action('AR_STATE_COMPLETE', { state, version }));
    forgetConfirmed();
    // A dead line may have swallowed them.
    const lost = unconfirmed;
    unconfirmed = [];
    for (const { action } of lost) sendARAction(action);
  });

  socketService.on('arState:action-response', (action) => {
    dispatch(arSlice.action('AR_RESPONSE_ACTION', action));
    const isTakenOver = action.name === 'started_ar' && arParticipant(getState()) && !runsView();
    if (isTakenOver || action.name === 'stopped_ar') shellBridge.send('ar:stop-ar');
    logger.info(`⬇ ${action.name}`, action.params);
  });

  shellBridge.on('angular:ar:action', (action) => {
    logger.info('Action from angular unity => ', action);
    const hasFailed = action.name === 'start_complete' && !action.params.isConnected;
    if (hasFailed || action.name === 'stop_ar') returnCamera();
    sendARAction(action);
    if (hasFailed) giveUpStart();
  });

  conference.received.on('feature_response', ({ params: { feature, open, data } }) => {
    if (feature !== 'ar' || open === false || !data?.arStateID) return;
    const { arStateID: roomID, activeParticipant } = data;
    connectToArState({ roomID, user: socketService.user, activeParticipant });
  });

  // AR may have begun or ended unheard before the first complete state, and during a lost connection.
  conference.states.on('complete', ({ activeArea }) => {
    const entry = activeArea.ar;
    const roomID = entry?.name === 'ar' ? entry.data?.arStateID : undefined;
    if (roomID) return connectToArState({ roomID, user: socketService.user });
    if (!arParticipant(getState()) || activeArea.features.some(({ name }) => name === 'ar')) return;
    const { config } = held();
    shellBridge.send('ar:stop-ar');
    resetARState();
    dispatch(arSlice.action('AR_UPDATE_CONFIG', config));
  });

  // The view covers the stage on which the others' pointers show.
  conference.received.on('pointer', ({ params }) => runsView() && forwardPointer(params));

  conference.beforeLeaving(() => {
    if (held().roomID !== '0') stopAR();
    resetARState();
  });

  return { sendARAction, toggleAR, stopAR, noteCamera, giveUpStart, initARConfig };
}

/** Follows AR from the moment when the conference screen opens. */
export function followAr({ service, widgetsStore }: Needs, signal: AbortSignal) {
  void service(createArActions).initARConfig();
  let seen = widgetsStore.getState();
  const forget = widgetsStore.subscribe(() => {
    const before = seen;
    seen = widgetsStore.getState();
    if (arParticipant(before) && !arParticipant(seen)) service(createDrawers).close();
  });
  signal.addEventListener('abort', forget);
}
