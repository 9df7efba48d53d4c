import { hasCaptureSources } from '../../../../media/desktopHost.ts';
import { LateStream } from '../../../../media/streams.ts';
import type { MediaType, SentAction } from '../../../../protocol/conference.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createNotices } from '../notices/notices.ts';

/** A phone's camera may need some seconds. */
const LONGEST_SILENCE = 10_000;
const DESKTOP_PICTURE = { minWidth: 1280, maxWidth: 1920, minHeight: 720, maxHeight: 1080 };

/** The member's own microphone, camera and screen. The conference follows when the server has taken the action. */
export function createDeviceSwitches({
  platformService,
  service,
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'platformService' | 'service' | 'shellBridge' | 'widgetsStore'>) {
  const { sendConferenceAction, mediaStreams } = service(createConference);
  /** The picker for desktop programs that list their screens. */
  const showElectronScreenSelection = state(false);
  const current = () => widgetsStore.getState();
  const live = () => conferenceSlice.of(current()).currentParticipant.live;

  const isInBrowser = () =>
    !platformService.isIOSApp() &&
    !platformService.isAndroidApp() &&
    !platformService.isDesktopHost() &&
    !platformService.isSmartGlasses();

  const turnOff = (type: MediaType) =>
    sendConferenceAction({ name: 'mute_session', params: { type }, destination: 'me' });

  /** A device that can't be opened leaves everything as it was. */
  async function turnOn(type: MediaType, params: (SentAction & { name: 'unmute_session' })['params']) {
    const tellFailure = () =>
      service(createNotices).showCustomSnackbar(type === 'audio' ? 'MIC_ERROR_ACCESS' : 'CAM_ERROR_ACCESS');
    const acquiring = mediaStreams.acquireUserStream(type, current().settings.mediaConstraints[type]);
    const { [type]: opening } = mediaStreams.openings.get();
    const isAwaited = () => mediaStreams.openings.get()[type] === opening;
    // A browser may be asking the person, who sees that.
    const silence = isInBrowser()
      ? undefined
      : setTimeout(() => isAwaited() && tellFailure(), LONGEST_SILENCE);
    try {
      await acquiring;
    } catch (error) {
      // The conference ended meanwhile, or the person has thought better of it.
      if (error instanceof LateStream) return;
      console.warn(error);
      // No other program is to blame: the shell knows how to allow it.
      if (error instanceof DOMException && error.name === 'NotAllowedError' && isInBrowser())
        return shellBridge.send('conference:device-refused', { type });
      return tellFailure();
    } finally {
      clearTimeout(silence);
    }
    sendConferenceAction({ name: 'unmute_session', params, destination: 'me' });
  }

  const showCamera = () =>
    turnOn('video', { type: 'video', content: 'camera', codecs: current().settings.mediaCodecs.video });

  /** A failure is not told: mostly the person has cancelled. */
  async function shareScreen(constraints?: DisplayMediaStreamOptions, source = { id: '', name: '' }) {
    try {
      await mediaStreams.acquireDisplayStream(constraints);
    } catch (error) {
      return console.warn(error);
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
      // Whoever presses while it is awaited has thought better of it.
      const isOff = live().audio.muted && !mediaStreams.openings.get().audio;
      return isOff ? turnOn('audio', { type: 'audio', content: 'microphone' }) : turnOff('audio');
    },

    /** Also takes the picture over from another member, or from the own shared screen. */
    toggleCamera() {
      const { send, muted, content } = live().video;
      const isAwaited = Boolean(mediaStreams.openings.get().video);
      if (send && (!muted || isAwaited) && content !== 'screen') return turnOff('video');
      // Nobody else knows of it, and an own screen stays.
      return isAwaited ? mediaStreams.stopOpening('video') : showCamera();
    },
    showCamera,

    toggleScreen() {
      const { send, content } = live().video;
      if (send && content === 'screen') return turnOff('video');
      const isPickedHere = platformService.isDesktopHost() && hasCaptureSources();
      return isPickedHere ? showElectronScreenSelection.set(true) : shareScreen();
    },

    /** With the source that was chosen in the desktop program's picker. */
    startDesktopShare({ id, name }: { id: string; name: string }) {
      showElectronScreenSelection.set(false);
      const video: MediaTrackConstraints & { mandatory: object } = {
        mandatory: { chromeMediaSource: 'desktop', chromeMediaSourceId: id, ...DESKTOP_PICTURE },
      };
      void shareScreen({ audio: false, video }, { id, name });
    },
  };
}
