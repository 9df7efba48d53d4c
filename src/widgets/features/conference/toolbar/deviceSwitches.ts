import { hasCaptureSources } from '../../../../media/desktopHost.ts';
import { LateStream, LentStream, stateAfter } from '../../../../media/streams.ts';
import type { DeviceState, MediaType, SentAction, SessionState } from '../../../../protocol/conference.ts';
import { isMissing } from '../../../../shared/rules/missingDevice.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createNotices } from '../notices/notices.ts';
import { createReasons, isInBrowser } from '../sessions/reasons.ts';

/** In ms. A phone's camera may need some seconds. */
const LONGEST_SILENCE = 10_000;
const DESKTOP_PICTURE = { minWidth: 1280, maxWidth: 1920, minHeight: 720, maxHeight: 1080 };

/** The state of this member's switch for microphone or camera. A shared screen has its own switch. */
export function switchStateOf(
  type: MediaType,
  { send, muted, content }: SessionState,
  device: DeviceState,
): 'on' | 'off' | 'opening' {
  if (device === 'opening') return 'opening';
  const isSent = type === 'audio' || (send && content !== 'screen');
  return isSent && !muted && !isMissing(device) ? 'on' : 'off';
}

/** The member's own microphone, camera and screen. The conference follows when the server has taken the action. */
export function createDeviceSwitches({
  platformService,
  service,
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'platformService' | 'service' | 'shellBridge' | 'widgetsStore'>) {
  const { sendConferenceAction, mediaStreams } = service(createConference);
  const { showCustomSnackbar } = service(createNotices);
  const explain = service(createReasons);
  /** The picker for desktop programs that list their screens. */
  const showElectronScreenSelection = state(false);
  const current = () => widgetsStore.getState();
  const switchState = (type: MediaType) =>
    switchStateOf(type, live()[type], mediaStreams.devices[type].get());
  const live = () => conferenceSlice.of(current()).currentParticipant.live;

  const turnOff = (type: MediaType) =>
    sendConferenceAction({ name: 'mute_session', params: { type }, destination: 'me' });

  /** Opens a device and sends it. If it can't be opened, everything stays as it was. */
  async function turnOn(type: MediaType, params: (SentAction & { name: 'unmute_session' })['params']) {
    const constraints = current().settings.mediaConstraints[type];
    const acquiring = mediaStreams.acquireUserStream(type, constraints);
    // A browser may be asking the person for the device. They see that, and need no notice.
    const silence = isInBrowser(platformService)
      ? undefined
      : setTimeout(explain, LONGEST_SILENCE, type, 'busy');
    try {
      await acquiring;
    } catch (error) {
      // The shell has given the device back already, with new settings.
      if (error instanceof LentStream && mediaStreams.devices[type].get() !== 'lent')
        return turnOn(type, params);
      // The conference has ended meanwhile, or the person has changed their mind.
      if (error instanceof LateStream) return;
      console.warn(error);
      return explain(type, stateAfter(error, constraints));
    } finally {
      clearTimeout(silence);
    }
    sendConferenceAction({ name: 'unmute_session', params, destination: 'me' });
  }

  const showCamera = () =>
    turnOn('video', { type: 'video', content: 'camera', codecs: current().settings.mediaCodecs.video });

  /** Shares a screen. Nothing is said where the person has refused or cancelled. */
  async function shareScreen(constraints?: DisplayMediaStreamOptions, source = { id: '', name: '' }) {
    try {
      await mediaStreams.acquireDisplayStream(constraints);
    } catch (error) {
      console.warn(error);
      const isOwnWish = error instanceof LateStream || Object(error).name === 'NotAllowedError';
      return isOwnWish ? undefined : showCustomSnackbar('SCREEN_ERROR');
    }
    if (platformService.isDesktopHost()) shellBridge.send('conference:screen-chosen', source);
    const params = {
      type: 'video',
      content: 'screen',
      codecs: current().settings.mediaCodecs.video,
    } as const;
    sendConferenceAction({ name: 'unmute_session', params, destination: 'me' });
  }

  return {
    showElectronScreenSelection,

    toggleMicrophone() {
      // A second press while the device opens cancels the first.
      return switchState('audio') === 'off'
        ? turnOn('audio', { type: 'audio', content: 'microphone' })
        : turnOff('audio');
    },

    /**
     * Switches the camera. It also takes over the picture from another member, or from this member's own shared screen.
     */
    toggleCamera() {
      if (switchState('video') === 'off') return showCamera();
      const { send, content } = live().video;
      if (send && content !== 'screen') return turnOff('video');
      // The camera is still opening, and nobody else knows of it. A shared screen stays.
      mediaStreams.stopOpening('video');
    },
    showCamera,

    toggleScreen() {
      const { send, content } = live().video;
      if (send && content === 'screen') return turnOff('video');
      const isPickedHere = platformService.isDesktopHost() && hasCaptureSources();
      return isPickedHere ? showElectronScreenSelection.set(true) : shareScreen();
    },

    /** Shares the source that was chosen in the desktop program's picker. */
    startDesktopShare({ id, name }: { id: string; name: string }) {
      showElectronScreenSelection.set(false);
      const video: MediaTrackConstraints & { mandatory: object } = {
        mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId: id, ...DESKTOP_PICTURE },
      };
      void shareScreen({ audio: false, video }, { id, name });
    },
  };
}
