import { useEffect, useId, useState, type KeyboardEvent } from 'react';

import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import type { PlayerCommand } from './commands.ts';
import type { Player } from './usePlayer.ts';

function clock(seconds: number): string {
  const whole = Math.floor(seconds);
  const parts = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60];
  const shown = parts[0] ? parts : parts.slice(1);
  return shown.map((part, position) => (position ? String(part).padStart(2, '0') : part)).join(':');
}

/** How far a key moves, as a part of the whole: the browser's hundredth takes too many presses. */
const KEY_STEPS: Record<string, number> = { ArrowLeft: -0.05, ArrowRight: 0.05 };

/** Where the video stands. It redraws by itself, several times a second. */
function Timeline({ element, seek }: Pick<Player, 'element' | 'seek'>) {
  const [{ time, duration }, setView] = useState({ time: 0, duration: 0 });
  const label = useId();

  useEffect(() => {
    const video = element.current!;
    const look = () => setView({ time: video.currentTime, duration: video.duration || 0 });
    const events = ['timeupdate', 'durationchange', 'seeking', 'emptied'];
    look();
    for (const event of events) video.addEventListener(event, look);
    return () => {
      for (const event of events) video.removeEventListener(event, look);
    };
  }, [element]);

  // Recordings made in a browser don't tell how long they are.
  const isKnown = Number.isFinite(duration);
  const answerKey = (event: KeyboardEvent) => {
    const step = KEY_STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    seek(element.current!.currentTime + step * duration);
  };
  return (
    <>
      <input
        type="range"
        aria-labelledby={label}
        min={0}
        max={isKnown ? duration : time}
        step="any"
        value={time}
        disabled={!isKnown}
        onChange={({ target }) => seek(Number(target.value))}
        onKeyDown={answerKey}
        vuzix-focus="true"
      />
      <span id={label} className="video-time">
        {isKnown ? `${clock(time)} / ${clock(duration)}` : clock(time)}
      </span>
    </>
  );
}

/** The bar under the video; it never hides. */
export function VideoControls({ player }: { player: Player }) {
  const { t, isHmt1 } = useKit();
  const { element, isPlaying, isMuted, isFullscreen, play, pause, seek, toggleSound, toggleFullscreen } =
    player;
  const phrase = (command: PlayerCommand) => t(`instructions.run.step.annyang.files.videoplayer.${command}`);

  const mute = t('conference.additional-buttons.ariaLabel.mute');

  /** The phrase presses the button by this event. */
  const listenToSpeech = (button: HTMLButtonElement) => {
    button.addEventListener('speech', toggleFullscreen);
    return () => button.removeEventListener('speech', toggleFullscreen);
  };

  return (
    <div className="video-controls">
      <button
        type="button"
        aria-label={phrase(isPlaying ? 'pause' : 'play')}
        onClick={isPlaying ? pause : play}
        vuzix-focus="true"
      >
        <Icon name={isPlaying ? 'pause' : 'play_arrow'} size={32} />
      </button>
      <Timeline element={element} seek={seek} />
      <button
        type="button"
        className="video-sound"
        aria-label={mute}
        aria-pressed={isMuted}
        onClick={toggleSound}
        vuzix-focus="true"
      >
        <Icon name={isMuted ? 'volume_off' : 'volume_up'} />
        {isHmt1 && mute}
      </button>
      <button
        ref={listenToSpeech}
        type="button"
        className="video-fullscreen"
        aria-label={phrase('toggleFullscreen')}
        onClick={toggleFullscreen}
        vuzix-focus="true"
      >
        <Icon name={isFullscreen ? 'fullscreen_exit' : 'fullscreen'} size={32} />
      </button>
    </div>
  );
}
