import { useEffect, useRef } from 'react';

import { useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { connectMedia } from './connectMedia.ts';

/** Where the conference is seen and heard. */
export function Stage() {
  const widgets = useWidgets();
  const outputVideo = useRef<HTMLVideoElement>(null);
  const outputAudio = useRef<HTMLAudioElement>(null);
  const hasPicture = useWidgetsState((state) =>
    conferenceSlice.of(state).call.activeArea.participants.some(({ live }) => live.video.send),
  );

  useEffect(() => {
    const life = new AbortController();
    const elements = { outputVideo: outputVideo.current, outputAudio: outputAudio.current };
    connectMedia(widgets, elements, life.signal);
    return () => life.abort();
  }, [widgets]);

  return (
    <div className="conference-media-wrapper">
      <video
        ref={outputVideo}
        id="main-video"
        className={`conference-media-video ${hasPicture ? 'fade-in' : 'fade-out'}`}
        autoPlay
        playsInline
        muted
      />
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- people talking live */}
      <audio ref={outputAudio} id="conference-audio" className="conference-media-audio" autoPlay />
    </div>
  );
}
