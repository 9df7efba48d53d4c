import type { RemoteAccessData } from '../../../../protocol/conference.ts';
import { state } from '../../../../shared/state.ts';
import type { Settings } from '../../../app/settings/settingsSlice.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

const remoteAccessData = ({ availableDevices: devices, connectionQuality }: Settings): RemoteAccessData => ({
  audio: devices.audioInputDevices ?? [],
  video: devices.videoInputDevices ?? [],
  selectedAudio: devices.selectedMicrophone,
  selectedVideo: devices.selectedCamera,
  selectedFacingMode: devices.selectedFacingMode,
  isUsingFacingMode: devices.isUsingFacingMode,
  possibleFacingModes: devices.possibleFacingModes,
  connectionQuality,
});

/** Manages who may change this member's devices. A consent holds until the other member gives it back. */
export function createRemoteAccess({
  service,
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'service' | 'shellBridge' | 'widgetsStore'>) {
  const { received, sendConferenceAction } = service(createConference);
  /** The id of the member whose question shows. Whoever asks meanwhile gets no answer, and can ask again. */
  const asking = state<string | undefined>(undefined);
  const current = () => conferenceSlice.of(widgetsStore.getState());
  function setGrant(id: string, isGranted: boolean): void {
    widgetsStore.dispatch(conferenceSlice.action('CONFERENCE/CONFERENCE_LOCAL_GRANT', { id, isGranted }));
    // The shell's own dialog for the same devices asks no second time.
    shellBridge.send('conference:remote-access', { id, isGranted });
  }

  function respond(id: string, isAllowedToAccess: boolean): void {
    if (asking.get() === id) asking.set(undefined);
    setGrant(id, isAllowedToAccess);
    const params = isAllowedToAccess
      ? { isAllowedToAccess, data: remoteAccessData(widgetsStore.getState().settings) }
      : { isAllowedToAccess, data: {} };
    sendConferenceAction({ name: 'response_remoteaccess', params, destination: id });
  }

  received.on('request_remoteaccess', ({ params: { originId } }) => {
    if (!originId) return;
    if (current().remoteAccessList.includes(originId)) respond(originId, true);
    else asking.set(asking.get() ?? originId);
  });

  shellBridge.on('conference:remote-access', ({ id }) => respond(id, true));

  received.on('change_device', ({ params: { originId, resetRemoteAccess } }) => {
    if (originId && resetRemoteAccess === true) setGrant(originId, false);
  });

  return { asking, respond };
}
