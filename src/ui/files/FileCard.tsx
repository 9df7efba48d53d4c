import type { MediaFile } from '../../protocol/files.ts';
import { Icon } from '../icons/Icon.tsx';
import { IconButton } from '../icons/IconButton.tsx';
import { useKit } from '../kit.ts';
import { previewOf } from './fileKinds.ts';
import { fileAddress } from './mediaFile.ts';

import './fileCard.css';

export interface CardAction {
  icon: string;
  words: string;
  run(): void;
}

interface FileCardProps {
  file: MediaFile;
  /** What can be said to open it. */
  phrase: string;
  showsPhrase: boolean;
  autoFocus: boolean;
  onOpen(): void;
  actions: CardAction[];
  /** Marks the file that an instruction's step shows, and tells which part of it. */
  inlineNotes: string[];
}

export function FileCard(props: FileCardProps) {
  const { file, phrase, showsPhrase, autoFocus, onOpen, actions, inlineNotes } = props;
  const { isHmt1 } = useKit();
  return (
    <div className="media-list-card">
      <button
        type="button"
        className="media-list-card-area"
        // The HMT-1 hears a button's name, and nobody can say "IMG_2041.jpg".
        aria-label={isHmt1 ? phrase : `${phrase} ${file.name}`}
        title={file.name}
        autoFocus={autoFocus}
        onClick={onOpen}
        onContextMenu={(event) => event.preventDefault()}
        vuzix-focus="true"
      >
        <Preview file={file} />
        {file.fileType === 'video' && <Icon name="play_arrow" size={32} className="media-list-card-play" />}
        {(showsPhrase || actions.length > 0) && (
          <span className="media-list-card-bar is-top">{showsPhrase && phrase}</span>
        )}{' '}
        <span className="media-list-card-bar">{file.name}</span>
      </button>
      <div className="media-list-card-actions">
        {actions.map(({ icon, words, run }) => (
          <IconButton
            key={icon}
            className="is-disc"
            icon={icon}
            iconSize={18}
            label={`${words} ${file.name}`}
            onClick={run}
          />
        ))}
      </div>
      {inlineNotes.map((note, line) => (
        <p key={note} className="media-list-card-note">
          <Icon name={line === 0 ? 'star' : 'menu_book'} size={18} />
          {note}
        </p>
      ))}
    </div>
  );
}

function Preview({ file }: { file: MediaFile }) {
  const { server } = useKit();
  const addressOf = (id: string) => fileAddress(server, id);
  const picture = previewOf(file, addressOf);
  if (picture) return <img src={picture} alt="" loading="lazy" draggable={false} />;
  // Without a place to start from, phones show no picture before playing.
  if (file.fileType === 'video')
    return <video src={`${addressOf(file.id)}#t=0.1`} preload="metadata" muted playsInline />;
  return <Icon name="picture_as_pdf" size={72} />;
}
