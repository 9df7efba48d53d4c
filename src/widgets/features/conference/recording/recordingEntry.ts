/*
 * Decides what the toolbar shows for recording and what a press on it sends. Both halves read the
 * member's own metadata from the conference state and keep nothing themselves: a press sends an
 * action to everybody, and the look changes once the metadata does.
 */
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { isRecorded } from '../members.ts';
import { createNotices } from '../notices/notices.ts';
import { isAvailable } from '../overlay/controlInputs.ts';
import type { ToolbarEntry } from '../toolbar/toolbarEntry.ts';

export const recordingEntry: ToolbarEntry = {
  id: 'recording',
  look({ call, currentParticipant: me, features, platformService }) {
    const canRecord =
      platformService.canRecordVideoOrScreen() && !platformService.isAndroid() && !platformService.isIOS();
    if (!canRecord || !me.isLoggedIn || !isAvailable(features, 'RECORDING_BROWSER')) return undefined;
    const inProgress = call.activeArea.participants.some(({ live }) => live.video.inProgress);
    // A member who has lost the skill meanwhile must still be able to stop.
    if (me.live.metadata.isRecording)
      return { icon: 'stop_circle', text: 'conference.additional-buttons.stop-recording', inProgress };
    // The member's own recording has returned above, so somebody else is recording, and a second
    // recording is not offered.
    if (isRecorded(call)) return undefined;
    return {
      icon: 'radio_button_checked',
      text: 'conference.additional-buttons.start-recording',
      skill: 'request_recording',
      inProgress,
    };
  },
  // Reads the state afresh, so the action fits the moment of the press and not the last look.
  press({ service, widgetsStore }) {
    const { currentParticipant: me } = conferenceSlice.of(widgetsStore.getState());
    const { isRecording, isRequestingRecording } = me.live.metadata;
    // The others still think it over.
    if (isRequestingRecording) service(createNotices).showCustomSnackbar('RECORDING_REQUESTED');
    const name = isRecording ? 'stop_recording' : 'request_recording';
    service(createConference).sendConferenceAction({ name, params: {}, destination: 'all' });
  },
};
