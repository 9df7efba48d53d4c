import { arSlice } from '../ar/arSlice.ts';
import { createConference } from '../conference.ts';
import { isAudioConnected, isCadViewerJoined, isSoundAwaited, isVideoConnected } from '../members.ts';
import { isAvailable, type ControlInputs } from '../overlay/controlInputs.ts';
import { createDeviceSwitches, switchStateOf } from './deviceSwitches.ts';
import type { ToolbarEntry } from './toolbarEntry.ts';

/** AR and the 3D viewer decide themselves what goes out. */
const isPictureTaken = ({ call, currentParticipant, state }: ControlInputs) =>
  arSlice.of(state).status === 'starting' || isCadViewerJoined(call, currentParticipant);

const canClaim = (inputs: ControlInputs) =>
  isVideoConnected(inputs.currentParticipant.live) && !isPictureTaken(inputs);

export const microphoneEntry: ToolbarEntry = {
  id: 'microphone',
  label: 'conference.additional-buttons.ariaLabel.mute',
  isNamedAfterOff: true,
  isLasting: true,
  look({ call, currentParticipant, interrupted, settings, service }) {
    const { audio } = currentParticipant.live;
    const hasMicrophone = settings.mediaConstraints.audio.audio !== false;
    const { mediaStreams } = service(createConference);
    const switchState = switchStateOf('audio', audio, mediaStreams.devices.audio.get());
    const isOff = switchState === 'off';
    const isAwaited =
      switchState === 'opening' ||
      (!isOff && !interrupted?.audio && isSoundAwaited(currentParticipant.live, call));
    const text = isOff ? 'mute-mic-on' : 'mute-mic-off';
    return {
      icon: audio.muted || isOff ? 'mic_off' : 'mic',
      text: `conference.additional-buttons.${hasMicrophone ? text : 'mic-disabled'}`,
      isOn: switchState === 'on' && !isAwaited,
      isWarning: isOff,
      skill: isOff ? 'unmute_session' : 'mute_session',
      // Muting is possible without a connection, too.
      isDisabled: !hasMicrophone || (isOff && !isAudioConnected(currentParticipant.live)),
      inProgress: audio.inProgress || isAwaited,
    };
  },
  follows: ({ service }) => [service(createConference).mediaStreams],
  press: ({ service }) => service(createDeviceSwitches).toggleMicrophone(),
};

export const cameraEntry: ToolbarEntry = {
  id: 'camera',
  label: 'conference.additional-buttons.ariaLabel.video',
  look(inputs) {
    const { call, currentParticipant, service } = inputs;
    const { mediaStreams } = service(createConference);
    const switchState = switchStateOf(
      'video',
      currentParticipant.live.video,
      mediaStreams.devices.video.get(),
    );
    const isShowing = switchState !== 'off';
    return {
      icon: isShowing ? 'videocam' : 'claim',
      text: `conference.additional-buttons.${isShowing ? 'mute-camera' : 'claim'}`,
      isOn: switchState === 'on',
      skill: isShowing ? undefined : 'claim_session',
      isDisabled: isShowing ? isPictureTaken(inputs) : !canClaim(inputs),
      inProgress:
        switchState === 'opening' || call.activeArea.participants.some(({ live }) => live.video.inProgress),
    };
  },
  follows: ({ service }) => [service(createConference).mediaStreams],
  press: ({ service }) => service(createDeviceSwitches).toggleCamera(),
};

export const screenEntry: ToolbarEntry = {
  id: 'screen',
  label: 'conference.additional-buttons.ariaLabel.claimCamera',
  look(inputs) {
    const { currentParticipant, features, platformService, service } = inputs;
    const { send, content } = currentParticipant.live.video;
    if (!platformService.canShareScreen() || platformService.isAndroid() || platformService.isIOS())
      return undefined;
    if (content === 'screen') {
      const text = 'conference.additional-buttons.stop-screen-share';
      return send ? { icon: 'stop_screen_share', text, isOn: true } : undefined;
    }
    const { displayCaptureAvailable } = service(createConference).mediaStreams;
    if (!isAvailable(features, 'BROWSER_SCREEN_SHARE') || !displayCaptureAvailable.get()) return undefined;
    return {
      icon: 'screen_share',
      text: 'conference.additional-buttons.start-screen-share',
      isOn: false,
      skill: 'share_screen',
      isDisabled: !canClaim(inputs),
    };
  },
  press: ({ service }) => service(createDeviceSwitches).toggleScreen(),
  follows: ({ service }) => [service(createConference).mediaStreams.displayCaptureAvailable],
};
