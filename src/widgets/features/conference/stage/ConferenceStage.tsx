import { useEffect, useRef } from 'react';
import { TransformComponent, TransformWrapper, type ReactZoomPanPinchRef } from 'react-zoom-pan-pinch';

import { useIsMagnified } from '../../../../ui/hooks/useIsMagnified.ts';
import type { WidgetsState } from '../../../app/store/store.ts';
import { useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { ConferenceBackground } from './ConferenceBackground.tsx';
import { connectMedia } from './connectMedia.ts';
import { PointerOverlay } from './PointerOverlay.tsx';

import './stage.css';

/** Names the picture on the stage by its sender, and by whether a board lies over it. */
function shownOn(state: WidgetsState): string {
  const { call } = conferenceSlice.of(state);
  const hasBoard = call.activeArea.features.some(({ name }) => name === 'whiteboard');
  return `${videoSender(call)?.id} ${hasBoard}`;
}

/** The place where the conference is seen and heard. */
export function ConferenceStage() {
  const widgets = useWidgets();
  const outputVideo = useRef<HTMLVideoElement>(null);
  const outputAudio = useRef<HTMLAudioElement>(null);
  const zoom = useRef<ReactZoomPanPinchRef>(null);
  const canZoom = !widgets.platformService.isIOSApp();
  const isMagnified = useIsMagnified();
  const hasPicture = useWidgetsState((state) => {
    const { send, receive } = conferenceSlice.of(state).currentParticipant.live.video;
    return send || receive;
  });

  useEffect(() => {
    const life = new AbortController();
    const elements = { outputVideo: outputVideo.current, outputAudio: outputAudio.current };
    connectMedia(widgets, elements, life.signal);
    return () => life.abort();
  }, [widgets]);

  useEffect(() => {
    const { widgetsStore } = widgets;
    const reset = () => void zoom.current?.resetTransform(0);
    let shown = shownOn(widgetsStore.getState());
    const forget = widgetsStore.subscribe(() => {
      const next = shownOn(widgetsStore.getState());
      // A part of the last picture says nothing about the next.
      if (next !== shown) reset();
      shown = next;
    });
    // When the phone is turned, the part on the screen would slide out of sight.
    addEventListener('orientationchange', reset);
    return () => {
      forget();
      removeEventListener('orientationchange', reset);
    };
  }, [widgets]);

  return (
    <div className="conference-media-wrapper" data-magnified={isMagnified || undefined}>
      <ConferenceBackground />
      <TransformWrapper
        ref={zoom}
        disabled={!canZoom || isMagnified}
        smooth={false}
        wheel={{ step: 0.1 }}
        doubleClick={{ disabled: true }}
        panning={{ velocityDisabled: true }}
        centerZoomedOut
        autoAlignment={{ sizeX: 0, sizeY: 0 }}
      >
        <TransformComponent wrapperClass="conference-zoom-area" contentClass="conference-zoom-content">
          <video
            ref={outputVideo}
            id="main-video"
            className={`conference-media-video ${hasPicture ? 'fade-in' : 'fade-out'}`}
            autoPlay
            playsInline
            muted
          />
          <PointerOverlay outputVideo={outputVideo} />
          <div id="record-canvas-wrapper" className="record-canvas-wrapper">
            <canvas id="conference-video-canvas" className="record-canvas" width={640} height={480} />
          </div>
        </TransformComponent>
      </TransformWrapper>
      {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- people talking live */}
      <audio ref={outputAudio} id="conference-audio" className="conference-media-audio" autoPlay />
    </div>
  );
}
