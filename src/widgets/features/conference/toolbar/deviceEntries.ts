import { isAudioConnected, isVideoConnected } from '../members.ts';
import { createDeviceSwitches } from './deviceSwitches.ts';
import type { ToolbarEntry } from './toolbarEntry.ts';

export const microphoneEntry: ToolbarEntry = {
  id: 'microphone',
  label: 'conference.additional-buttons.ariaLabel.mute',
  look({ currentParticipant, settings }) {
    const { muted, inProgress } = currentParticipant.live.audio;
    const hasMicrophone = settings.mediaConstraints.audio.audio !== false;
    const text = muted ? 'mute-mic-on' : 'mute-mic-off';
    return {
      icon: muted ? 'mic_off' : 'mic',
      text: `conference.additional-buttons.${hasMicrophone ? text : 'mic-disabled'}`,
      isOn: !muted,
      isWarning: muted,
      skill: muted ? 'unmute_session' : 'mute_session',
      // Falling silent is possible without a connection too.
      isDisabled: !hasMicrophone || (muted && !isAudioConnected(currentParticipant.live)),
      inProgress,
    };
  },
  press: ({ service }) => service(createDeviceSwitches).toggleMicrophone(),
};

export const cameraEntry: ToolbarEntry = {
  id: 'camera',
  label: 'conference.additional-buttons.ariaLabel.video',
  look({ call, currentParticipant }) {
    const { send, muted, content } = currentParticipant.live.video;
    // Muted while it sends: the camera was refused or unplugged, and a press opens it again.
    const isShowing = send && !muted && content !== 'screen';
    return {
      icon: isShowing ? 'videocam' : 'videocam_off',
      text: `conference.additional-buttons.${isShowing ? 'mute-camera' : 'claim'}`,
      isOn: isShowing,
      skill: isShowing ? undefined : 'claim_session',
      isDisabled: !isShowing && !isVideoConnected(currentParticipant.live),
      inProgress: call.activeArea.participants.some(({ live }) => live.video.inProgress),
    };
  },
  press: ({ service }) => service(createDeviceSwitches).toggleCamera(),
};
