import { useEffect, useLayoutEffect, useRef } from 'react';

import { pauseWhenCovered } from '../dialogs/leaveDialog.ts';
import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { Loader } from '../notices/Loader.tsx';
import { usePhrases } from '../voice/useVoice.ts';
import { VoiceCommandChips } from '../voice/VoiceCommandChips.tsx';
import type { PlayerCommand } from './commands.ts';
import { usePlayer } from './usePlayer.ts';
import { usePreventContextMenu } from './usePreventContextMenu.ts';
import { VideoControls } from './VideoControls.tsx';

import './videoViewer.css';

interface VideoViewerProps {
  src: string;
  autoPlay?: boolean;
  /** Fills the width of its container; otherwise it's as large as the window allows. */
  inline?: boolean;
}

/** Plays one video. A new address loads at once; being drawn again disturbs nothing. */
export function VideoViewer({ src, autoPlay = true, inline = false }: VideoViewerProps) {
  const { t, isVuzix, isHmt1, updateKeyFocus } = useKit();
  const isOnGlasses = isVuzix || isHmt1;
  const area = useRef<HTMLDivElement>(null);
  const player = usePlayer();
  const { element, frame, events, play, pause, toggleFullscreen, isFullscreen, hasStarted, hasFailed } =
    player;
  usePreventContextMenu(area);
  useEffect(updateKeyFocus, [updateKeyFocus]);

  // While late code loads, React may make the element and throw it away: that one must not play outside of the page.
  useLayoutEffect(() => {
    const video = element.current!;
    // Without a place to start from, phones show no picture before playing.
    Object.assign(video, { autoplay: autoPlay, src: autoPlay ? src : `${src}#t=0.1` });
    // By itself it would count as paused until enough has arrived, and nobody would see that it loads.
    if (autoPlay) video.play().catch(() => {});
    return () => {
      video.removeAttribute('src');
      video.load();
    };
  }, [element, src, autoPlay]);

  useEffect(() => pauseWhenCovered(element.current), [element]);

  const phrase = (command: PlayerCommand) => t(`instructions.run.step.annyang.files.videoplayer.${command}`);
  usePhrases({
    [phrase('play')]: play,
    [phrase('pause')]: pause,
    [phrase('toggleFullscreen')]: () =>
      frame.current?.querySelector('.video-fullscreen')?.dispatchEvent(new Event('speech')),
  });

  const layout = [inline && 'is-inline', isOnGlasses && 'on-glasses', isFullscreen && 'is-fullscreen'];
  return (
    <div ref={area} className={['video-viewer', ...layout].filter(Boolean).join(' ')}>
      <div ref={frame} className="video-frame">
        <div className="video-picture">
          {/* oxlint-disable-next-line jsx-a11y/media-has-caption -- stored videos come without captions */}
          <video ref={element} playsInline {...events} onClick={player.isPlaying ? pause : play} />
          {hasFailed && (
            <p role="alert">
              <Icon name="error_outline" />
              {t('general.label.error')}
            </p>
          )}
          {player.isWaiting && <Loader size="big" />}
          {!hasStarted && !hasFailed && !player.isWaiting && (
            <button type="button" className="video-start" tabIndex={-1} aria-hidden onClick={play}>
              <Icon name="play_arrow" size={64} />
            </button>
          )}
          {isOnGlasses && (
            <button
              type="button"
              id="vuzix-control-element-3"
              tabIndex={-1}
              aria-label={phrase('play')}
              onClick={play}
            />
          )}
        </div>
        <VideoControls player={player} />
      </div>
      <VoiceCommandChips
        tooltips={[
          [phrase('play'), play],
          [phrase('pause'), pause],
          [phrase('toggleFullscreen'), toggleFullscreen],
        ]}
      />
    </div>
  );
}
