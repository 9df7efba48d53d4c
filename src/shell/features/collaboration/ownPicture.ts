import type { Shell } from '../../core/shell.ts';

/**
 * Takes the sender's camera or screen off the stage while a tool needs it. Returns a function that gives it back, or
 * undefined when there was nothing to take: a camera that its owner switched off stays off, and a 3D model goes on
 * below the tool.
 */
export function muteOwnPicture({
  callControl,
  logger,
  sessionControl,
}: Pick<Shell, 'callControl' | 'logger' | 'sessionControl'>) {
  if (callControl.getRole() !== 'sender' || callControl.isVideoMuted()) return undefined;
  if (sessionControl.getVideoContent() === 'cadvideo') return undefined;
  callControl.muteVideo();
  return () => void callControl.resumeVideo().catch(logger.error);
}

/**
 * Tells the others that camera and microphone pause while a dialog uses them. Returns a function that switches on again
 * what was on.
 */
export function muteOwnMedia(shell: Pick<Shell, 'callControl' | 'logger' | 'sessionControl'>) {
  const { callControl, sessionControl } = shell;
  const showAgain = muteOwnPicture(shell);
  let wasHeard = !callControl.isAudioMuted();
  let isPaused = false;
  callControl.muteAudio();
  const stopWatching = sessionControl.live.watch(() => {
    if (callControl.isAudioMuted()) isPaused = true;
    // The person has switched the microphone on themselves, and may have switched it off again since.
    else if (isPaused) wasHeard = false;
  });
  return () => {
    stopWatching();
    showAgain?.();
    if (wasHeard) sessionControl.unmuteAudio();
  };
}
