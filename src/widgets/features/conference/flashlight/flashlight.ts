import type { Widgets } from '../../../app/widgets.ts';
import { createIsLit } from '../bridge/liveMedia.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

/** The standard types lack the torch. */
type Torch = { torch?: boolean };

function trackHasTorch(track?: MediaStreamTrack): boolean {
  const capabilities: (MediaTrackCapabilities & Torch) | undefined = track?.getCapabilities?.();
  return Boolean(capabilities?.torch);
}

type Needs = Pick<
  Widgets,
  'platformService' | 'service' | 'settingsActions' | 'socketService' | 'widgetsStore'
>;

/** Tells the conference whether the sending camera has a light, and switches it as the conference says. */
export function followFlashlight(
  { platformService, service, settingsActions, socketService, widgetsStore }: Needs,
  signal: AbortSignal,
): void {
  const { mediaStreams, sendConferenceAction } = service(createConference);
  const isLit = service(createIsLit);
  const isIOSApp = platformService.isIOSApp();
  const plugin = isIOSApp ? platformService.getFlashlight() : undefined;
  const flashlightState = { canUseFlashlight: false, iOSFlashlightOn: false };
  /** A phone counts as having a light until the plugin says otherwise. Some tablets have none. */
  let phoneHasLight = true;
  let followed: MediaStreamTrack | undefined;

  const settings = () => widgetsStore.getState().settings;
  const live = () => conferenceSlice.of(widgetsStore.getState()).currentParticipant.live;
  const getSendingVideoTrack = () =>
    live().video.send ? mediaStreams.get('video')?.getTracks()[0] : undefined;

  function isRearCameraSelected(): boolean {
    const { isUsingFacingMode, selectedFacingMode } = settings().availableDevices;
    return !isUsingFacingMode || selectedFacingMode === 'environment';
  }

  function isTorchOn(track: MediaStreamTrack): boolean {
    const reported: MediaTrackSettings & Torch = track.getSettings();
    // The voice glasses report their torch wrongly.
    return platformService.isHmt1() ? isLit.get() : Boolean(reported.torch);
  }

  function applyFlashlight(wanted: boolean): void {
    const track = followed;
    const fail = (error: unknown) => {
      console.warn('The flashlight could not be switched', error);
      // Otherwise every member's button would show a light that isn't there.
      if (wanted && !signal.aborted)
        sendConferenceAction({ name: 'flashlight', params: { on: false }, destination: 'me' });
    };
    if (isIOSApp) {
      if (flashlightState.iOSFlashlightOn === wanted) return;
      flashlightState.iOSFlashlightOn = wanted;
      plugin?.[wanted ? 'switchOn' : 'switchOff'](() => isLit.set(wanted), fail);
    } else if (track && trackHasTorch(track) && isTorchOn(track) !== wanted) {
      const torch: MediaTrackConstraintSet & Torch = { torch: wanted };
      track.applyConstraints({ advanced: [torch] }).then(() => {
        if (track === followed) isLit.set(wanted);
      }, fail);
    }
  }

  function setFlashlightCapability({ canUseFlashlight }: { canUseFlashlight: boolean }): void {
    if (canUseFlashlight === flashlightState.canUseFlashlight) return;
    flashlightState.canUseFlashlight = canUseFlashlight;
    // The report waits until whatever changed the store is done, such as a hang-up.
    const report = () => {
      if (signal.aborted) return;
      widgetsStore.dispatch(settingsActions.updateDeviceCapabilities({ canUseFlashlight }));
      const params = { capabilities: settings().deviceCapabilities };
      sendConferenceAction({ name: 'change_capabilities', params, destination: 'me' });
    };
    setTimeout(report);
  }

  function follow(): void {
    const track = getSendingVideoTrack();
    if (track !== followed && !isIOSApp) isLit.set(false);
    followed = track;
    const hasLight = isIOSApp ? phoneHasLight : trackHasTorch(track);
    const canUseFlashlight = Boolean(track) && isRearCameraSelected() && hasLight;
    setFlashlightCapability({ canUseFlashlight });
    applyFlashlight(canUseFlashlight && live().metadata.flashlight);
  }

  plugin?.available((isAvailable) => {
    phoneHasLight = isAvailable;
    if (!signal.aborted) follow();
  });
  const ends = [
    widgetsStore.subscribe(follow),
    mediaStreams.watch(follow),
    // The phone puts its light out with the camera, which is opened anew after a lost connection.
    socketService.on('disconnect', () => {
      flashlightState.iOSFlashlightOn = false;
      if (isIOSApp) isLit.set(false);
    }),
  ];
  signal.addEventListener('abort', () => {
    for (const end of ends) end();
    applyFlashlight(false);
  });
  follow();
}
