import type { TextKey } from '../../../app/translations.ts';

interface NoticeKind {
  /** "${0}" in it stands for a name. */
  text: TextKey;
  icon: string;
  isError?: true;
  /** What it tells goes on until this notice: it stays, and comes back after others. */
  lastsUntil?: string;
}

/** Everything the conference may tell in passing. */
const kinds = {
  AUDIO_COUPLED: { text: 'conference.notification.audio.coupled', icon: 'cloud' },
  AUDIO_DECOUPLED: {
    text: 'conference.notification.audio.decoupled',
    icon: 'cloud_off',
    lastsUntil: 'AUDIO_COUPLED',
  },
  VIDEO_COUPLED: { text: 'conference.notification.video.coupled', icon: 'cloud' },
  VIDEO_DECOUPLED: { text: 'conference.notification.video.decoupled', icon: 'cloud_off' },
  MIC_UNMUTED: { text: 'conference.notification.microphoneOn', icon: 'mic' },
  MIC_MUTED: { text: 'conference.notification.microphoneOff', icon: 'mic_off' },
  MIC_ERROR_ACCESS: {
    text: 'conference.notification.microphone.error.access',
    icon: 'warning',
    isError: true,
  },
  MIC_ERROR_MUTE: { text: 'conference.notification.microphone.error.mute', icon: 'warning', isError: true },
  MIC_ERROR_UNMUTE: {
    text: 'conference.notification.microphone.error.unmute',
    icon: 'warning',
    isError: true,
  },
  CAM_MUTED: { text: 'conference.notification.cameraOff', icon: 'videocam_off' },
  CAM_ERROR_ACCESS: { text: 'conference.notification.camera.error.access', icon: 'warning', isError: true },
  CAM_ERROR_MUTE: { text: 'conference.notification.camera.error.mute', icon: 'warning', isError: true },
  CAM_ERROR_UNMUTE: { text: 'conference.notification.camera.error.unmute', icon: 'warning', isError: true },
  CAMERA_HAS_BEEN_MUTED: { text: 'conference.notification.cameraHasBeenMuted', icon: 'videocam_off' },
  CAMERA_CLAIMED: { text: 'conference.notification.cameraClaimed', icon: 'videocam' },
  CAMERA_HAS_BEEN_CLAIMED_AS_SENDER: {
    text: 'conference.notification.cameraHasBeenClaimedAsSender',
    icon: 'videocam_off',
  },
  CAMERA_HAS_BEEN_CLAIMED_AS_RECEIVER: {
    text: 'conference.notification.cameraHasBeenClaimedAsReceiver',
    icon: 'videocam',
  },
  PARTICIPANT_JOINED: { text: 'conference.notification.participantJoined', icon: 'person_add' },
  PARTICIPANT_RECONNECTED: { text: 'conference.notification.participantReconnected', icon: 'person_add' },
  PARTICIPANT_LEFT: { text: 'conference.notification.participantLeft', icon: 'person_remove' },
} satisfies Record<string, NoticeKind>;

export const noticeKinds: Record<keyof typeof kinds, NoticeKind> = kinds;

export interface Notice {
  kind: keyof typeof kinds;
  /** Whom it is about. */
  name?: string;
}
