import { iosMedia } from '../../../media/iosMedia.ts';
import { NativeSipSocket } from '../../../media/nativeSipSocket.ts';
import { shellProfile } from '../../../media/shellProfile.ts';
import { openSession, type SessionRequest, type SIPSession } from '../../../media/sipSession.ts';

// The name under which the app's pages know the transport.
Object.assign(globalThis, { CordovaWebSocket: NativeSipSocket });

/** The native pictures follow their elements only when they are told to. */
function repaintUntil(signal: AbortSignal): void {
  const repaint = () => {
    if (signal.aborted) return;
    iosMedia().refreshVideos();
    requestAnimationFrame(repaint);
  };
  requestAnimationFrame(repaint);
}

/** A session in this window. It ends with its holder's signal, and at the latest with `page`. */
export async function openNativeSession(request: SessionRequest, page: AbortSignal): Promise<SIPSession> {
  const life = new AbortController();
  for (const signal of [request.signal, page]) {
    signal?.throwIfAborted();
    signal?.addEventListener('abort', () => life.abort(signal.reason), life);
  }
  const session = await openSession({ ...request, signal: life.signal }, shellProfile());
  if (request.mediaConfiguration.elements.out) repaintUntil(session.closed);
  return session;
}
