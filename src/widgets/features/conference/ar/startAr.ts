import { OPEN_VIDEO_CODECS } from '../../../../shared/rules/codecs.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { WidgetsState } from '../../../app/store/store.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { isAudioConnected, isVideoConnected } from '../members.ts';
import { createArActions } from './arActions.ts';
import { arSlice } from './arSlice.ts';
import { isActiveParticipant } from './rules.ts';
import { getArDeviceConfig } from './startConfiguration.ts';

/** In ms. The view's picture counts as connected no earlier. */
const PICTURE_AFTER = 2000;
const PATIENCE = 10_000;

/** Whether the server knows who runs the view, and this client's sessions have left the rooms to it. */
function isWayFree(state: WidgetsState): boolean {
  const { live } = conferenceSlice.of(state).currentParticipant;
  return isActiveParticipant(state) && !isAudioConnected(live) && !isVideoConnected(live);
}

type Needs = Pick<Widgets, 'createLogger' | 'platformService' | 'service' | 'widgetsStore'>;

/** Takes the picture, and hands camera, microphone and both rooms over to the native AR view. */
export function startAr({ createLogger, platformService, service, widgetsStore }: Needs): void {
  const { dispatch, getState, subscribe } = widgetsStore;
  const { beforeLeaving, mediaStreams, sendConferenceAction: send } = service(createConference);
  const { giveUpStart, noteCamera, toggleAR } = service(createArActions);
  if (arSlice.of(getState()).isStartingAR) return;
  const destination = 'me';
  const type = 'video';
  const begun = Date.now();
  noteCamera();

  // This comes first: otherwise the sessions would open again what is taken from them below.
  dispatch(arSlice.action('AR_STARTING', true));
  const { EXCLUDED_CODECS: [excluded] = [] } = getArDeviceConfig(getState(), platformService);
  const codecs = excluded === 'H264' ? OPEN_VIDEO_CODECS : ['H264'];
  send({ name: 'unmute_session', params: { type, content: 'stream', codecs }, destination });
  send({ name: 'unmuted_session', params: { type }, destination });
  if (arSlice.of(getState()).status === 'off') {
    const { id } = conferenceSlice.of(getState()).currentParticipant;
    const data = { arStateID: uuid(), activeParticipant: { id, device: platformService.getDevice() } };
    send({ name: 'feature', params: { feature: 'ar', open: true, data }, destination });
  }
  mediaStreams.removeLocalStreams();

  let timer = setTimeout(() => {
    endWait();
    forgetLeaving();
    giveUpStart();
  }, PATIENCE);

  const stopLooking = subscribe(() => {
    if (!isWayFree(getState())) return;
    endWait();
    createLogger('Conference UI').info('Starting AR Mode');
    toggleAR();
    // `tellPicture` reports sessions as connected; `isWayFree` needs them gone.
    timer = setTimeout(tellPicture, begun + PICTURE_AFTER - Date.now());
  });

  const forgetLeaving = beforeLeaving(endWait);

  function endWait() {
    clearTimeout(timer);
    stopLooking();
    dispatch(arSlice.action('AR_STARTING', false));
  }

  function tellPicture() {
    forgetLeaving();
    if (!isActiveParticipant(getState())) return;
    for (const each of ['audio', 'video'] as const)
      send({
        name: 'updated_session',
        params: { type: each, isConnected: true, thresholdReached: false },
        destination,
      });
  }
}
