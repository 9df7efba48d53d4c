import { useEffect, useRef, type ReactNode } from 'react';

import './cameraPicture.css';

interface CameraPictureProps {
  stream: MediaStream | null;
  /** The class of the box, which sets its size. */
  className: string;
  videoId?: string;
  /** Says why there is no picture. */
  children: ReactNode;
}

/** One's own camera in a dark box, while it is being chosen. */
export function CameraPicture({ stream, className, videoId, children }: CameraPictureProps) {
  const video = useRef<HTMLVideoElement>(null);
  const picture = stream?.getVideoTracks().length ? stream : null;

  useEffect(() => {
    if (video.current) video.current.srcObject = picture;
  }, [picture]);

  return (
    <div className={`camera-picture ${className}`}>
      <video id={videoId} ref={video} muted autoPlay playsInline hidden={!picture} />
      {children}
    </div>
  );
}
