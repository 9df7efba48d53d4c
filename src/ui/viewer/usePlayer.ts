import { useEffect, useRef, useState, type SyntheticEvent } from 'react';

import { useRetry } from '../notices/useRetry.ts';

const nothingYet = {
  isPlaying: false,
  isWaiting: false,
  hasStarted: false,
  hasFailed: false,
  isMuted: false,
};

/** A video in a frame that can fill the screen. Put `element` and `events` on the video, `frame` around it. */
export function usePlayer() {
  const element = useRef<HTMLVideoElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  const [view, setView] = useState(nothingYet);
  const loadAgain = () => {
    const video = element.current!;
    const { currentTime, paused } = video;
    if (paused && view.hasStarted) video.autoplay = false;
    video.load();
    video.currentTime = currentTime;
  };
  useRetry(view.hasFailed ? loadAgain : undefined);
  const [isOnFullscreen, setOnFullscreen] = useState(false);
  /** Replaces full screen, which browsers refuse to a voice, in some frames and on phones. */
  const [fillsWindow, setFillsWindow] = useState(false);

  useEffect(() => {
    const look = () => setOnFullscreen(document.fullscreenElement === frame.current);
    document.addEventListener('fullscreenchange', look);
    return () => document.removeEventListener('fullscreenchange', look);
  }, []);

  useEffect(() => {
    if (!fillsWindow) return;
    // As in the browser's own fullscreen, Escape ends only that.
    const leave = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      setFillsWindow(false);
    };
    window.addEventListener('keydown', leave, true);
    return () => window.removeEventListener('keydown', leave, true);
  }, [fillsWindow]);

  const leaveFullscreen = async () => {
    setFillsWindow(false);
    // The screen around the video may have the full screen for itself.
    if (document.fullscreenElement === frame.current) await document.exitFullscreen();
  };
  const toggleFullscreen = async () => {
    if (fillsWindow || document.fullscreenElement === frame.current) return leaveFullscreen();
    try {
      await frame.current!.requestFullscreen();
    } catch {
      setFillsWindow(true);
    }
  };

  const look = ({ type, currentTarget }: SyntheticEvent<HTMLVideoElement>) =>
    setView(({ hasStarted }) => ({
      isPlaying: !currentTarget.paused && type !== 'error',
      isWaiting:
        !currentTarget.paused &&
        type !== 'error' &&
        currentTarget.readyState < HTMLMediaElement.HAVE_FUTURE_DATA,
      hasStarted: type === 'playing' || (hasStarted && type !== 'emptied'),
      hasFailed: type === 'error',
      isMuted: currentTarget.muted,
    }));

  const play = () => {
    if (view.hasFailed) loadAgain();
    // A browser that wants a press first leaves the play button on screen.
    element.current?.play().catch(() => {});
  };
  const pause = () => element.current?.pause();
  const seek = (time: number) => {
    if (element.current) element.current.currentTime = time;
  };
  const toggleSound = () => {
    if (element.current) element.current.muted = !element.current.muted;
  };

  return {
    element,
    frame,
    ...view,
    isFullscreen: isOnFullscreen || fillsWindow,
    play,
    pause,
    seek,
    toggleSound,
    toggleFullscreen,
    leaveFullscreen,
    events: {
      onPlay: look,
      onPlaying: look,
      onWaiting: look,
      onPause: look,
      onEmptied: look,
      onError: look,
      onVolumeChange: look,
      onEnded: leaveFullscreen,
    },
  };
}

export type Player = ReturnType<typeof usePlayer>;
