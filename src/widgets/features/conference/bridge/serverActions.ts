import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

type Needs = Pick<Widgets, 'platformService' | 'service' | 'shellBridge' | 'widgetsStore'>;

/** Android opens no device while it is still closing another. */
const DEVICE_CLOSES_IN = 1000;

/** Does what other members ask of this client's devices, and keeps what they report of their own. */
export function hearServer({
  platformService,
  service,
  shellBridge,
  widgetsStore: { dispatch, getState },
}: Needs): void {
  const { isJoined, mediaStreams, received, sendConferenceAction } = service(createConference);

  // A frame in a dialog over the conference hears the same socket, and must not answer a second time.
  received.on('change_device', ({ params: { type, content, deviceId, label } }) => {
    if (!isJoined() || (type !== 'audio' && type !== 'video')) return;
    const isAndroid = platformService.isAndroid();
    if (isAndroid) mediaStreams.lendLocalStreams(type);
    setTimeout(
      () => shellBridge.send('conference:change-device', { type, content, deviceId, label }),
      isAndroid ? DEVICE_CLOSES_IN : 0,
    );
  });

  // The 3D viewer covers the picture, and marks the spots itself.
  received.on('pointer', ({ params: { x, y, color } }) => {
    if (isJoined()) shellBridge.send('conference:pointer', { pointer: { x, y, color } });
  });

  received.on('change_quality', ({ params: { qualityType } }) => {
    if (!isJoined()) return;
    if (platformService.isAndroid()) mediaStreams.lendLocalStreams();
    shellBridge.send('conference:change-quality', { qualityType });
  });

  received.on('request_remotequality', ({ params: { originId } }) => {
    const params = { qualityType: getState().settings.connectionQuality };
    if (originId && isJoined())
      sendConferenceAction({ name: 'response_remotequality', params, destination: originId });
  });

  received.on('response_remotequality', ({ params: { originId: id, qualityType } }) => {
    if (id)
      dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_CACHE_REMOTEQUALITY', { id, qualityType }));
  });

  received.on('response_remoteaccess', ({ params }) => {
    const id = params.originId;
    if (!id) return;
    dispatch(
      params.isAllowedToAccess
        ? conferenceSlice.action('CONFERENCE/CONFERENCE_CACHE_REMOTEACCESS', { id, data: params.data })
        : conferenceSlice.action('CONFERENCE/CONFERENCE_DECACHE_REMOTEACCESS', { id }),
    );
  });
}
