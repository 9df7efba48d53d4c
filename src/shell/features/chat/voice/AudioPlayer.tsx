import { useEffect, useRef, useState } from 'react';

import { onCovered } from '../../../../ui/dialogs/leaveDialog.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { minutesAndSeconds } from '../dates.ts';
import { attachmentAddress, type AttachmentPlace } from '../message/rules.ts';
import { createPlayer, pauseSound } from './player.ts';

import './audioPlayer.css';

export function AudioPlayer({ id, message, file }: AttachmentPlace) {
  const shell = useShell();
  const t = useTexts();
  const [player] = useState(() => createPlayer(shell));
  const { isLoading, isPlaying, error, position, duration } = useValue(player.playback);

  useEffect(() => {
    const life = new AbortController();
    const place = { id, message, file };
    const source = {
      address: attachmentAddress(shell.storage.data.credentials.hostname, place),
      fetch: () =>
        shell.http.call('GET /api/chats/:id/messages/:message/attachment/:file', { ...place, isFile: true }),
    };
    player.load(file ? source : undefined, life.signal);
    return () => life.abort();
  }, [shell, player, id, message, file]);

  const area = useRef<HTMLDivElement>(null);
  useEffect(() => (isPlaying ? onCovered(area.current, pauseSound) : undefined), [isPlaying]);

  return (
    <div ref={area} className="audio-player">
      <IconButton
        icon={error ? 'error_outline' : isPlaying ? 'pause' : 'play_arrow'}
        label={t(isPlaying ? 'directive.audioPlayer.pause' : 'directive.audioPlayer.play')}
        onClick={() => void player.toggle()}
      />
      {error ? (
        <small>{t(`directive.audioPlayer.error.${error}`)}</small>
      ) : (
        <div className={isLoading ? 'audio-player-progress is-loading' : 'audio-player-progress'}>
          <span className="audio-player-bar">
            <span
              style={{ width: `${duration && Math.min(100, Math.round((position / duration) * 100))}%` }}
            />
          </span>
          <small>{`${minutesAndSeconds(position)} / ${minutesAndSeconds(duration)}`}</small>
        </div>
      )}
    </div>
  );
}
