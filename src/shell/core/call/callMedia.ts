import { state } from '../../../shared/state.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Platform } from '../platform.ts';
import type { CallMessages } from './callMessages.ts';
import type { CallFacts } from './callState.ts';
import { CLAIM_REFUSAL, type Claims } from './claims.ts';
import type { SessionControl } from './sessionControl.ts';

export type CallMedia = ReturnType<typeof createCallMedia>;

interface Needs {
  sessionControl: SessionControl;
  broadcasts: Broadcasts;
  platform: Pick<Platform, 'iOSApp'>;
  /** Lets the person choose a screen; rejects when they don't. Browsers need a press for it: else they are asked first. */
  captureScreen(isPressed?: boolean): Promise<MediaStream>;
}

type Call = Pick<CallFacts, 'getCallID' | 'getRole' | 'setRole'> &
  Pick<CallMessages, 'sendBroadcastCallMessage' | 'sendCallMessage'> &
  Pick<Claims, 'claim' | 'claimRequest' | 'isHeldFromSending'>;

const stopTracks = (stream: MediaStream) => stream.getTracks().forEach((track) => track.stop());

/** Microphone, camera and screen as the shell's tools switch them, with what the other members must learn of it. */
export function createCallMedia(
  { sessionControl: media, broadcasts, platform, captureScreen }: Needs,
  call: Call,
) {
  /** What `muteVideo` took off the stage, for `resumeVideo` to give back. */
  let paused: 'camera' | 'screen' | undefined;
  let automaticMute = false;
  let isCadViewerOpen = false;
  let sender = '';

  const announce = (body: string) => call.sendBroadcastCallMessage('conference', 'MESSAGE', body);
  const tellAll = (body: string) => call.sendCallMessage('conference', 'MESSAGE', body);

  function turnOffVideo() {
    const isModel = media.getVideoContent() === 'cadvideo';
    media.muteVideo();
    if (platform.iOSApp) {
      announce('MUTEVIDEO');
      broadcasts.send('callControl:MUTEVIDEO');
    }
    // The end of a 3D model is told by its viewer.
    if (!isModel) announce('INFOSENDERMUTED');
  }

  function unmuteVideo() {
    paused = undefined;
    announce('senderVideoConnecting');
    broadcasts.send('callControl:senderVideoConnecting');
    media.unmuteVideo();
  }

  function muteScreen() {
    if (!media.isScreenMuted()) announce('INFOSCREENMUTED');
    media.muteScreen();
  }

  const shareScreen = (picked?: MediaStream) =>
    call.claimRequest('screen', async () => {
      const callID = call.getCallID();
      const stream =
        picked ??
        (await captureScreen().catch((cause: unknown) => {
          throw new Error(`sessionControl.shareScreen reject:${String(cause)}`, { cause });
        }));
      if (call.getCallID() !== callID) return stopTracks(stream);
      if (call.getRole() === 'receiver') call.claim({ screen: true });
      media.switchContent('screen', stream);
    });

  /** Sets this client's role by whether it shows a picture. A member who does is the sender, until another does. */
  function followPicture() {
    const role = media.isVideoMuted() ? 'receiver' : 'sender';
    if (sender && role !== call.getRole()) call.setRole(role);
  }

  media.live.watch(() => {
    const { sender: next } = media.live.get();
    if (next === sender) return;
    sender = next;
    if (!sender) return;
    paused = undefined;
    followPicture();
  });

  broadcasts.on('callControl:STOPSENDING', () => media.isVideoMuted() || media.muteVideo());
  broadcasts.on('callControl:callEnded', () => {
    paused = undefined;
    automaticMute = isCadViewerOpen = false;
    media.hangUp();
  });

  const { isAudioConnected, isAudioMuted, isScreenMuted, isVideoMuted } = media;
  return {
    isAudioConnected,
    isAudioMuted,
    isScreenMuted,
    isVideoMuted,
    isSharingScreen: () => !isScreenMuted(),

    /** Has to be called once the screen has joined. A sender makes sure of the stage, or becomes a receiver. */
    async connectAndCall() {
      if (call.getRole() !== 'sender' || sender) return;
      await call
        .claimRequest('camera', async () => {}, { isUnasked: true })
        .catch((reason) => {
          if (reason === CLAIM_REFUSAL && call.getCallID() && isVideoMuted()) call.setRole('receiver');
        });
    },
    connectToAudioCall: media.connectToAudioCall,
    disconnectFromAudioCall: media.disconnectFromAudioCall,
    disconnectFromVideoCall: media.disconnectFromVideoCall,

    muteAudio() {
      if (!isAudioMuted()) media.muteAudio();
    },
    unmuteAudio() {
      if (isAudioMuted()) media.unmuteAudio();
    },
    toggleMicrophone() {
      broadcasts.send('callControl:onToggleMicrophone');
      if (isAudioMuted()) media.unmuteAudio();
      else media.muteAudio();
    },

    /** Takes the picture off the stage for a tool that needs it. `resumeVideo` gives it back. */
    muteVideo() {
      if (isVideoMuted()) return;
      const content = media.getVideoContent();
      paused = content === 'cadvideo' ? undefined : content;
      turnOffVideo();
    },
    /** Gives back what `muteVideo` took: never a camera that was off, nor a stage that another has taken since. */
    async resumeVideo() {
      const content = paused;
      paused = undefined;
      automaticMute = false;
      if (content === 'camera') unmuteVideo();
      if (content !== 'screen') return;
      const callID = call.getCallID();
      const picked = await captureScreen(false);
      if (call.getCallID() !== callID) return stopTracks(picked);
      await shareScreen(picked).catch((error: unknown) => {
        stopTracks(picked);
        throw error;
      });
    },
    unmuteVideo,
    toggleCamera() {
      if (call.isHeldFromSending()) return;
      paused = undefined;
      if (isVideoMuted()) media.unmuteVideo();
      else turnOffVideo();
    },
    claimCamera() {
      call.claim();
      media.switchContent();
    },
    setAutomaticMute(isMutedByTool: boolean) {
      automaticMute = isMutedByTool;
    },
    getAutomaticMute: () => automaticMute,

    shareScreen: () => shareScreen(),
    muteScreen,
    toggleScreen: async () => (isScreenMuted() ? shareScreen() : muteScreen()),

    /** True from another member's request until somebody declines, or the recording or the call ends. */
    isOtherClientRequestingRecording: state(false),
    startRecording: () => tellAll('startedRecording'),
    stopRecording() {
      tellAll('stoppedRecording');
      announce('stoppedRecording');
    },
    getRecordingInformation: () => tellAll('getRecordingInformation'),
    requestCallInformation: () => tellAll('getCallInformation'),

    stopCAD() {
      isCadViewerOpen = false;
      media.disconnectFromCadVideoCall();
      // The viewer has claimed the stage, but may have ended before it had a picture.
      followPicture();
    },
    setIsCadViewerOpen(isOpen: boolean) {
      isCadViewerOpen = isOpen;
    },
    getIsCadViewerOpen: () => (isCadViewerOpen &&= call.getCallID() !== ''),
  };
}
