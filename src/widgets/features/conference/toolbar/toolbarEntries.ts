import type { Settings } from '../../../app/settingsSlice.ts';
import type { TextKey } from '../../../app/translations.ts';
import type { ConferenceSlice } from '../conferenceSlice.ts';
import { isAudioConnected, isVideoConnected } from '../members.ts';
import type { DeviceSwitches } from './deviceSwitches.ts';

interface ToolbarInputs extends ConferenceSlice {
  settings: Settings;
}

interface Look {
  icon: string;
  /** Says what a press does. */
  text: TextKey;
  isOn: boolean;
  /** Stands out: nobody should talk into a silent microphone. */
  isWarning?: boolean;
  /** What the member must be allowed to do. */
  skill?: string;
  isDisabled?: boolean;
  inProgress?: boolean;
}

interface ToolbarEntry {
  id: string;
  /** Its name. */
  label: TextKey;
  /** How it looks now. */
  look(inputs: ToolbarInputs): Look;
  press(switches: DeviceSwitches): unknown;
}

/** The buttons before the one that hangs up, in their order. */
const toolbarEntries: ToolbarEntry[] = [
  {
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
    press: ({ toggleMicrophone }) => toggleMicrophone(),
  },
  {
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
    press: ({ toggleCamera }) => toggleCamera(),
  },
];

/** What the member may use now. */
export const offeredEntries = (inputs: ToolbarInputs) =>
  toolbarEntries
    .map((entry) => ({ ...entry, ...entry.look(inputs) }))
    .filter(({ skill }) => !skill || inputs.currentParticipant.skills[skill]);
