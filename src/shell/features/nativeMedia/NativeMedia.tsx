import { useLayoutEffect } from 'react';

import type { SessionRequest } from '../../../media/sipSession.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { useShell } from '../../core/useShell.ts';

import './nativeMedia.css';

/** The iOS app has its real-time media in this window only: the conference screen keeps its sessions here. */
export function NativeMedia() {
  const { platform, sessionControl } = useShell();
  const { sender } = useValue(sessionControl.live);

  useLayoutEffect(() => {
    if (!platform.iOSApp) return;
    const page = new AbortController();
    const ParentSIPPromiseSession = async (request: SessionRequest) => {
      const { openNativeSession } = await import('./nativeSessions.ts');
      return openNativeSession(request, page.signal);
    };
    Object.assign(window, { ParentSIPPromiseSession });
    return () => {
      page.abort();
      Reflect.deleteProperty(window, 'ParentSIPPromiseSession');
    };
  }, [platform]);

  return (
    <>
      <video id="iosrtc-video" data-idle={!sender} aria-hidden autoPlay playsInline muted />
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- people talking live */}
      <audio id="iosrtc-audio" autoPlay />
    </>
  );
}
