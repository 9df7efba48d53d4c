import type { Shell } from '../../../core/shell.ts';

const STREAM_DELAY = 400;
const FRAMES_A_SECOND = 20;
const feature = 'cad-viewer';

type Canvas = Pick<HTMLCanvasElement, 'captureStream'>;

/** What an open viewer means for the call's video: the owner's canvas is the picture, and who has joined needs none. */
export function takeStage(
  { callControl, logger, rcMessenger, sessionControl }: Shell,
  { isInvited, signal }: { isInvited: boolean; signal: AbortSignal },
) {
  const isSender = () => callControl.getRole() === 'sender';
  const hasLeftVideo = isInvited && !isSender();
  let streamStart: ReturnType<typeof setTimeout> | undefined;
  let picture: Canvas | undefined;

  function startCadVideo(canvas: Canvas, isAgain: boolean) {
    try {
      // A camera that was turned on meanwhile stays the picture.
      if (!isAgain || !sessionControl.live.get().sender)
        sessionControl.startCadVideo(canvas.captureStream(FRAMES_A_SECOND));
    } catch (error) {
      // The others cannot watch, but they can still join.
      logger.error(error);
    }
    rcMessenger.send('conference:feature', { feature, open: true, mode: 'spectator' });
    rcMessenger.send('conference:join-feature', { feature, mode: 'interactive' });
  }

  if (isInvited) rcMessenger.send('conference:join-feature', { feature, mode: 'interactive' });
  if (hasLeftVideo) callControl.disconnectFromVideoCall();
  signal.addEventListener('abort', () => {
    clearTimeout(streamStart);
    picture = undefined;
  });

  function show(canvas: Canvas, isAgain = false) {
    clearTimeout(streamStart);
    if (isInvited || signal.aborted) return;
    picture = canvas;
    streamStart = setTimeout(() => startCadVideo(canvas, isAgain), STREAM_DELAY);
  }

  return {
    show,
    showAgain: () => picture && show(picture, true),
    mute() {
      clearTimeout(streamStart);
      if (isSender()) callControl.muteVideo();
    },
    /** A receiver watches the call's video again; nobody's camera is turned on. */
    leave() {
      if (isInvited) rcMessenger.send('conference:join-feature', { feature, mode: 'spectator' });
      else rcMessenger.send('conference:feature-close', { feature });
      if (hasLeftVideo) sessionControl.connectToVideoCall();
      if (isSender() && !sessionControl.isVideoMuted()) sessionControl.muteVideo();
    },
  };
}
