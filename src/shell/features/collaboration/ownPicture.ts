import type { Shell } from '../../core/shell.ts';

/**
 * Takes the sender's camera or screen off the stage while a tool needs it. Returns the way to give it back, or nothing
 * when there was nothing to take: a camera that its owner switched off stays off.
 */
export function muteOwnPicture({ callControl, logger }: Pick<Shell, 'callControl' | 'logger'>) {
  if (callControl.getRole() !== 'sender' || callControl.isVideoMuted()) return undefined;
  callControl.muteVideo();
  return () => void callControl.resumeVideo().catch(logger.error);
}
