import type { TextKey } from '../../../app/translations.ts';

interface NotificationEntry {
  /** "${0}" and "${1}" in its text are filled when it is shown. Without one, each showing brings its message. */
  translationKey?: TextKey;
  icon?: string;
  variant?: 'error';
  /** In ms, where it isn't the usual time. */
  autoHideDuration?: number;
  disabled?: true;
}

const entries = {
  AUDIO_COUPLED: { translationKey: 'conference.notification.audio.coupled', icon: 'cloud' },
  AUDIO_DECOUPLED: { translationKey: 'conference.notification.audio.decoupled', icon: 'cloud_off' },
  VIDEO_COUPLED: { translationKey: 'conference.notification.video.coupled', icon: 'cloud' },
  VIDEO_DECOUPLED: { translationKey: 'conference.notification.video.decoupled', icon: 'cloud_off' },
  MIC_UNMUTED: { translationKey: 'conference.notification.microphoneOn', icon: 'mic' },
  MIC_MUTED: { translationKey: 'conference.notification.microphoneOff', icon: 'mic_off' },
  REMOTE_MIC_MUTED: { translationKey: 'conference.notification.microphoneRemoteMuted', icon: 'mic_off' },
  MIC_ERROR_ACCESS: {
    translationKey: 'conference.notification.microphone.error.access',
    icon: 'warning',
    variant: 'error',
  },
  MIC_BUSY: { translationKey: 'conference.notification.microphone.busy', icon: 'warning', variant: 'error' },
  MIC_ERROR_MUTE: {
    translationKey: 'conference.notification.microphone.error.mute',
    icon: 'warning',
    variant: 'error',
  },
  MIC_ERROR_UNMUTE: {
    translationKey: 'conference.notification.microphone.error.unmute',
    icon: 'warning',
    variant: 'error',
  },
  CAM_UNMUTED: { translationKey: 'conference.notification.cameraOn', icon: 'videocam' },
  CAM_MUTED: { translationKey: 'conference.notification.cameraOff', icon: 'videocam_off' },
  CAM_ERROR_ACCESS: {
    translationKey: 'conference.notification.camera.error.access',
    icon: 'warning',
    variant: 'error',
  },
  CAM_ERROR_MUTE: {
    translationKey: 'conference.notification.camera.error.mute',
    icon: 'warning',
    variant: 'error',
  },
  CAM_ERROR_UNMUTE: {
    translationKey: 'conference.notification.camera.error.unmute',
    icon: 'warning',
    variant: 'error',
  },
  CAMERA_HAS_BEEN_MUTED: {
    translationKey: 'conference.notification.cameraHasBeenMuted',
    icon: 'videocam_off',
  },
  SCREEN_UNMUTED: { translationKey: 'conference.notification.screenshareOn', icon: 'screen_share' },
  SCREEN_MUTED: { translationKey: 'conference.notification.screenshareOff', icon: 'stop_screen_share' },
  SCREEN_ERROR: {
    translationKey: 'conference.electron.screen-select.request-errored',
    icon: 'warning',
    variant: 'error',
  },
  SCREEN_HAS_BEEN_MUTED: {
    translationKey: 'conference.notification.screenHasBeenMuted',
    icon: 'stop_screen_share',
  },
  CAMERA_CLAIMED: { translationKey: 'conference.notification.cameraClaimed', icon: 'videocam' },
  CAMERA_HAS_BEEN_CLAIMED_AS_SENDER: {
    translationKey: 'conference.notification.cameraHasBeenClaimedAsSender',
    icon: 'videocam_off',
  },
  CAMERA_HAS_BEEN_CLAIMED_AS_RECEIVER: {
    translationKey: 'conference.notification.cameraHasBeenClaimedAsReceiver',
    icon: 'videocam_off',
  },
  AR_START_FAILED: { translationKey: 'conference.notification.ar.error', icon: 'warning', variant: 'error' },
  COPY_LINK: { translationKey: 'conference.notification.copy-link' },
  COPY_LINK_ERROR: {
    translationKey: 'conference.notification.copy-link.error',
    icon: 'warning',
    variant: 'error',
  },
  PARTICIPANT_JOINED: { translationKey: 'conference.notification.participantJoined', icon: 'person_add' },
  PARTICIPANT_RECONNECTED: {
    translationKey: 'conference.notification.participantReconnected',
    icon: 'person_add',
  },
  PARTICIPANT_LEFT: { translationKey: 'conference.notification.participantLeft', icon: 'person_remove' },
  PARTICIPANT_WAITING: { translationKey: 'conference.notification.participantWaiting', icon: 'person_add' },
  TRIGGERED_SNAPSHOT: { translationKey: 'conference.notification.snapshot.triggered', icon: 'snapshot' },
  CAMERA_UNAVAILABLE: {
    translationKey: 'conference.notification.camera.unavailable',
    icon: 'camera_unavailable',
  },
  SAVED_SNAPSHOT: { translationKey: 'conference.notification.snapshot.saved', icon: 'snapshot' },
  SAVED_SNAPSHOT_MEDIUM: {
    translationKey: 'conference.notification.snapshot.savedMedium',
    icon: 'snapshot',
    autoHideDuration: 6000,
  },
  SNAPSHOT_FAILED: {
    translationKey: 'conference.notification.snapshot.failed',
    icon: 'warning',
    variant: 'error',
  },
  REMOTE_SAVED_SNAPSHOT: {
    translationKey: 'conference.notification.snapshot.remoteSaved',
    icon: 'snapshot',
  },
  REMOTE_TRIGGERED_SNAPSHOT: {
    translationKey: 'conference.notification.snapshot.remoteTriggered',
    icon: 'snapshot',
  },
  REMOTE_TRIGGERED_HQ_SNAPSHOT: {
    translationKey: 'conference.notification.snapshot.remoteTriggeredHighQuality',
    icon: 'videocam_off',
    autoHideDuration: 6000,
  },
  RAISED_HAND: { translationKey: 'conference.notification.handUp', icon: 'hand-raised' },
  LOWERED_HAND: { translationKey: 'conference.notification.handDown', icon: 'hand-lowered' },
  REMOTE_LOWERED_HAND: { translationKey: 'conference.notification.handRemoteDown', icon: 'hand-lowered' },
  REMOTE_ACCESS_REQUESTED: {
    translationKey: 'conference.notification.remoteAccess.requested',
    icon: 'lock_open',
  },
  REMOTE_ACCESS_ACCEPTED: {
    translationKey: 'conference.notification.remoteAccess.accepted',
    icon: 'lock_open',
  },
  REMOTE_ACCESS_DECLINED: { translationKey: 'conference.notification.remoteAccess.declined', icon: 'lock' },
  REMOTE_ACCESS_REVOKED: { translationKey: 'conference.notification.remoteAccess.revoked', icon: 'lock' },
  REMOTE_CHANGED_QUALITY: {
    translationKey: 'conference.notification.remoteAccess.changedQuality',
    icon: 'settings',
  },
  REMOTE_CHANGED_CAMERA: {
    translationKey: 'conference.notification.remoteAccess.changedCamera',
    icon: 'settings',
  },
  REMOTE_CHANGED_MICROPHONE: {
    translationKey: 'conference.notification.remoteAccess.changedMicrophone',
    icon: 'settings',
  },
  RECORDING_REQUESTED: {
    translationKey: 'conference.notification.recording.requested',
    icon: 'radio_button_checked',
  },
  RECORDING_CANCELLED: { translationKey: 'conference.notification.recording.canceled', icon: 'close' },
  RECORDING_FAILED: {
    translationKey: 'conference.notification.recording.failed',
    icon: 'warning',
    variant: 'error',
  },
  /** The part that was recorded until then is saved. */
  RECORDING_BROKE_OFF: {
    translationKey: 'conference.notification.recording.ended',
    icon: 'warning',
    variant: 'error',
  },
  RECORDING_ACCEPTED: { translationKey: 'conference.notification.recording.accepted', icon: 'done' },
  RECORDING_DECLINED: { translationKey: 'conference.notification.recording.declined', icon: 'close' },
  RECORDING_STARTED: {
    translationKey: 'conference.notification.recording.started',
    icon: 'radio_button_checked',
  },
  RECORDING_STOPPED: {
    translationKey: 'conference.notification.recording.stopped',
    icon: 'radio_button_checked',
  },
  /** The recording is on the device of the member who recorded. */
  REMOTE_RECORDING_STOPPED: {
    translationKey: 'conference.notification.recording.ended',
    icon: 'radio_button_checked',
  },
  CALL_ENDED: { translationKey: 'conference.notification.callEnded', icon: 'call_end', disabled: true },
  ROLE_CHANGED: { translationKey: 'conference.notification.roleChanged', icon: 'swap_horizontal_circle' },
  OPEN_FEATURE: { translationKey: 'conference.notification.feature.open', icon: 'open_in_new' },
  CHAT_MESSAGE: { icon: 'chat' },
} satisfies Record<string, NotificationEntry>;

export type NoticeKey = keyof typeof entries;

/** All notices of the conference. */
export const customSnackbars: Record<NoticeKey, NotificationEntry> = entries;

export const isNoticeKey = (key: unknown): key is NoticeKey =>
  typeof key === 'string' && Object.hasOwn(entries, key);

/** The fields that one showing adds to its entry, or that replace the entry's own. */
export interface Showing extends Pick<NotificationEntry, 'icon' | 'autoHideDuration'> {
  translationReplacement?: Record<string, string>;
  message?: string;
  /** The notice that ends what this one tells. Until then this one stays, and comes back after others. */
  lastsUntil?: NoticeKey;
}

export type Notice = Showing & { key: NoticeKey };
