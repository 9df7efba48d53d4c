import { isLive, type MarkedStream } from '../../../../media/streams.ts';

/** In ms. A server that refuses a claim, or to unmute somebody, doesn't answer. */
const CLAIM_PATIENCE = 5000;

/** Whether this member sends: undefined while the server is out of reach, "asked" until it grants the wish. */
export type Sending = boolean | 'asked' | undefined;

/** Lets go of a camera, screen or microphone that was opened for a wish which was then lost, or never granted. */
export function watchUnsentStream(release: () => void) {
  let wasSending = false;
  let waiting: { stream: MarkedStream; timer: ReturnType<typeof setTimeout> } | undefined;

  return function look(stream: MarkedStream | undefined, isSending: Sending): void {
    const isLost = wasSending && isSending === false;
    if (isSending !== undefined) wasSending = isSending === true;
    const isUnsent = isSending === false || isSending === 'asked';
    // A stream that the shell handed over is ended by the shell.
    const unsent = isUnsent && isLive(stream) && !stream?.isExternal ? stream : undefined;
    if (unsent === waiting?.stream) return;
    clearTimeout(waiting?.timer);
    waiting = undefined;
    if (unsent && isLost) release();
    else if (unsent) waiting = { stream: unsent, timer: setTimeout(release, CLAIM_PATIENCE) };
  };
}
