import type { MediaType, SentAction } from '../../../../protocol/conference.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { createNotices } from '../notices/notices.ts';

/** The member's own microphone and camera. The conference follows when the server has taken the action. */
export function createDeviceSwitches({ service, widgetsStore }: Pick<Widgets, 'service' | 'widgetsStore'>) {
  const { sendConferenceAction, mediaStreams } = service(createConference);
  const current = () => widgetsStore.getState();
  const live = () => conferenceSlice.of(current()).currentParticipant.live;

  const turnOff = (type: MediaType) =>
    sendConferenceAction({ name: 'mute_session', params: { type }, destination: 'me' });

  /** A device that can't be opened leaves everything as it was. */
  async function turnOn(type: MediaType, params: (SentAction & { name: 'unmute_session' })['params']) {
    try {
      await mediaStreams.acquireUserStream(type, current().settings.mediaConstraints[type]);
    } catch (error) {
      // The conference ended meanwhile.
      if ((error as Error).name === 'AbortError') return;
      console.warn(error);
      return service(createNotices).showCustomSnackbar(
        type === 'audio' ? 'MIC_ERROR_ACCESS' : 'CAM_ERROR_ACCESS',
      );
    }
    sendConferenceAction({ name: 'unmute_session', params, destination: 'me' });
  }

  return {
    toggleMicrophone() {
      const { muted } = live().audio;
      return muted ? turnOn('audio', { type: 'audio', content: 'microphone' }) : turnOff('audio');
    },

    /** Also takes the picture over from another member, or from the own shared screen. */
    toggleCamera() {
      const { send, muted, content } = live().video;
      if (send && !muted && content !== 'screen') return turnOff('video');
      const { video } = current().settings.mediaCodecs;
      return turnOn('video', { type: 'video', content: 'camera', codecs: video });
    },
  };
}
