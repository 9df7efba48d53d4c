import { useEffect, useRef, useState } from 'react';

import { useShell } from '../../../core/useShell.ts';
import type { CallVideos } from '../pointer/rules.ts';
import { zoomVideo } from './zoomVideo.ts';

import './videoZoom.css';

/**
 * A magnifier with pointer rings over the call's picture, from the moment that it is first connected.
 * Nothing opens it: people zoom in `widgets/features/conference/stage/ConferenceStage.tsx`.
 */
export function VideoZoom({ local, remote }: CallVideos) {
  const shell = useShell();
  const canvas = useRef<HTMLCanvasElement>(null);
  const [isConnected, setConnected] = useState(false);

  useEffect(() => shell.broadcasts.on('sessionControl:videoConnected', () => setConnected(true)), [shell]);

  useEffect(() => {
    // The iOS app draws its pictures natively, where no canvas can copy them.
    if (!isConnected || shell.platform.iOSApp || !canvas.current) return;
    const life = new AbortController();
    zoomVideo(shell, canvas.current, { local, remote }, life.signal);
    return () => life.abort();
  }, [shell, isConnected, local, remote]);

  return <canvas ref={canvas} className="video-zoom" width={0} height={0} />;
}
