import { useState, type ComponentProps, type ReactNode } from 'react';

import type { FileRecord } from '../../../protocol/files.ts';
import { fileAddress } from '../../../ui/files/mediaFile.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { useRetry } from '../../../ui/notices/useRetry.ts';
import { useShell } from '../../core/useShell.ts';
import { getThumbnailUrl, kindOf } from './rules.ts';

import './mediaGrid.css';

const PLACEHOLDER = 'assets/images/image_placeholder.png';

/** Holds `MediaTile`s: square ones for photos, wider ones for videos. */
export function MediaGrid({ kind, ...list }: ComponentProps<'ul'> & { kind: 'photos' | 'videos' }) {
  return <ul className={`media-grid is-${kind}`} {...list} />;
}

interface MediaTileProps {
  /** Read aloud. */
  name: string;
  /** What fills it, usually a `Thumbnail`. */
  picture: ReactNode;
  /** Short words at its lower edge. */
  badges?: (string | false)[];
  isGreyed?: boolean;
  onOpen(): void;
  /** Controls and signs at its upper edge. */
  children?: ReactNode;
}

export function MediaTile({ name, picture, badges = [], isGreyed, onOpen, children }: MediaTileProps) {
  const { androidApp, iOSApp } = useShell().platform;
  const words = badges.filter((badge) => badge !== false);
  return (
    <li className={`media-tile${isGreyed ? ' is-greyed' : ''}`}>
      <button
        type="button"
        className="media-tile-area"
        aria-label={[name, ...words].join(', ')}
        title={androidApp || iOSApp ? undefined : name}
        // The second click of a double click would take back the opening of a recording, which needs a moment.
        onClick={({ detail }) => detail < 2 && onOpen()}
        vuzix-focus="true"
      >
        {picture}
        <span className="media-tile-badges">
          {words.map((word) => (
            <b key={word}>{word} </b>
          ))}
        </span>
      </button>
      {children && <div className="media-tile-tools">{children}</div>}
    </li>
  );
}

/** The small picture of a stored file, or the one at `address`. A video without one shows its first frame. */
export function Thumbnail({ file, address }: { file: FileRecord; address?: string }) {
  const server = useShell().storage.data.credentials.hostname;
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  useRetry(state === 'failed' ? () => setState('loading') : undefined);
  const source = state === 'failed' ? undefined : (address ?? getThumbnailUrl(file, server));
  const isVideo = kindOf(file) === 'video';
  return (
    <>
      {!isVideo && state !== 'loaded' && <img src={PLACEHOLDER} alt="" draggable={false} />}
      {source && (
        <img
          src={source}
          alt=""
          loading="lazy"
          decoding="async"
          draggable={false}
          onLoad={() => setState('loaded')}
          onError={() => setState('failed')}
        />
      )}
      {/* Without a place to start from, phones show no picture before playing. */}
      {isVideo && !source && (
        <video src={`${fileAddress(server, file._id)}#t=0.1`} preload="metadata" muted playsInline />
      )}
      {isVideo && <Icon name="play_arrow" size={32} className="media-tile-play" />}
    </>
  );
}
