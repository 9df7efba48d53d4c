import type { LiveMedia, MediaType, SentAction } from '../../../protocol/conference.ts';
import type { Send, ToWidgets } from '../../../protocol/contract.ts';
import { OPEN_VIDEO_CODECS } from '../../../shared/rules/codecs.ts';
import { state } from '../../../shared/state.ts';

export type VideoContent = 'camera' | 'screen' | 'cadvideo';

const OFF = {
  device: 'off',
  isSending: false,
  isReceiving: false,
  isConnected: false,
  content: 'none',
} as const;
const SILENCE: LiveMedia = {
  isJoined: false,
  isAlone: false,
  audio: OFF,
  video: OFF,
  sender: '',
  picture: 'none',
  torch: { isAvailable: false, isOn: false },
};

export type SessionControl = ReturnType<typeof createSessionControl>;

/**
 * The media of a call as the shell sees them. The sessions are the conference screen's: it reports what they do, and
 * every command is a request to it.
 */
export function createSessionControl(bridge: { send: Send<ToWidgets> }) {
  const live = state(SILENCE);
  /** A picture that the shell made and handed to the screen. */
  let handed: { content: VideoContent; stream: MediaStream } | undefined;

  const tell = (action: SentAction) => {
    if (live.get().isJoined) bridge.send('angular:conference:action', action);
  };
  const mute = (type: MediaType) => tell({ name: 'mute_session', params: { type }, destination: 'me' });
  const isVideoMuted = () => !live.get().video.isSending;
  const getVideoContent = (): VideoContent =>
    handed?.content ?? (live.get().video.content === 'screen' ? 'screen' : 'camera');

  function release() {
    for (const track of handed?.stream.getTracks() ?? []) track.stop();
    handed = undefined;
  }

  function stopVideo() {
    release();
    if (live.get().isJoined) bridge.send('conference:mute-stream', { type: 'video' });
  }

  function stopContent(content: VideoContent) {
    if (getVideoContent() === content && (handed || !isVideoMuted())) stopVideo();
  }

  function unmuteVideo() {
    release();
    tell({ name: 'unmute_session', params: { type: 'video', content: 'camera' }, destination: 'me' });
  }

  /** Sends `stream` as the own picture; without one, the camera. */
  function switchContent(content: VideoContent = 'camera', stream?: MediaStream) {
    if (!stream) return content === 'camera' ? unmuteVideo() : undefined;
    release();
    handed = { content, stream };
    if (!live.get().isJoined) return release();
    stream.getVideoTracks()[0]?.addEventListener('ended', () => handed?.stream === stream && stopVideo());
    bridge.send('mediastream:save-stream', { type: 'video', stream });
    if (content !== 'screen') return bridge.send('conference:unmute-stream', { type: 'video' });
    // By `content` the toolbar knows that a screen is shared, and offers to stop it.
    tell({
      name: 'unmute_session',
      params: { type: 'video', content, codecs: OPEN_VIDEO_CODECS },
      destination: 'me',
    });
  }

  return {
    live: { get: live.get, watch: live.watch },
    /** Takes what the conference screen reports. */
    follow(next: LiveMedia) {
      const shownAs = handed?.content === 'screen' ? 'screen' : 'stream';
      const showsStream = ({ video }: LiveMedia) => video.isSending && video.content === shownAs;
      if (showsStream(live.get()) && !showsStream(next)) release();
      live.set(next);
    },
    hangUp() {
      release();
      live.set(SILENCE);
    },

    isAudioConnected: () => live.get().audio.isConnected,
    isVideoConnected: () => live.get().video.isConnected,
    isAudioMuted: () => !live.get().audio.isSending,
    isVideoMuted,
    isScreenMuted: () => isVideoMuted() || getVideoContent() !== 'screen',
    getVideoContent,

    connectToAudioCall: () => bridge.send('conference:couple-session', { type: 'audio' }),
    disconnectFromAudioCall: () => bridge.send('conference:decouple-session', { type: 'audio' }),
    connectToVideoCall: () => bridge.send('conference:couple-session', { type: 'video' }),
    disconnectFromVideoCall: () => bridge.send('conference:decouple-session', { type: 'video' }),
    disconnectFromCadVideoCall: () => stopContent('cadvideo'),

    muteAudio: () => mute('audio'),
    unmuteAudio: () =>
      tell({ name: 'unmute_session', params: { type: 'audio', content: 'microphone' }, destination: 'me' }),
    muteVideo: () => (handed ? stopVideo() : mute('video')),
    unmuteVideo,
    muteScreen: () => stopContent('screen'),
    switchContent,
    switchTorch: (on: boolean) => tell({ name: 'flashlight', params: { on }, destination: 'me' }),
    startCadVideo: (stream: MediaStream) => switchContent('cadvideo', stream),
  };
}
