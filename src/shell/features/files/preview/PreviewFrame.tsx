import { useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react';

import type { FileRecord } from '../../../../protocol/files.ts';
import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { pauseWhenCovered } from '../../../../ui/dialogs/leaveDialog.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { FailureNotice } from './FailureNotice.tsx';

import './preview.css';

interface PreviewFrameProps {
  filename: string;
  tools: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** The tool bar of a preview, and the stage below it. */
export function PreviewFrame({ filename, tools, onClose, children }: PreviewFrameProps) {
  const t = useTexts();
  return (
    <>
      <DialogBar
        className="file-preview-bar"
        title={t('dialog.filemanager.preview.text.preview')}
        tools={tools}
        onClose={onClose}
      />
      <p className="file-preview-name">{filename}</p>
      <div className="file-preview-content">{children}</div>
    </>
  );
}

interface PlayerProps {
  /** An address, or the media themselves. */
  media: string | Blob;
  name: string;
  type?: string;
  /** The record of the media, if the server keeps them as a file. */
  file?: FileRecord;
}

export function Player({ file, ...played }: PlayerProps) {
  const t = useTexts();
  const [hasFailed, setFailed] = useState(false);
  const [start, setStart] = useState(0);
  const fail = (place = start) => {
    setStart(place);
    setFailed(true);
  };
  if (!hasFailed) return <Video {...played} start={start} onError={fail} />;

  const text = t('dialog.filemanager.preview.text.YourBrowserDoesNotSupportVideoTag');
  const notice = { icon: 'error_outline', text };
  return file ? (
    <FailureNotice file={file} {...notice} retry={() => setFailed(false)} />
  ) : (
    <ListNotice {...notice} />
  );
}

interface VideoProps extends Omit<PlayerProps, 'file'> {
  /** In seconds. */
  start: number;
  /** Tells where it broke off, if it had begun: the next try goes on there. */
  onError(place?: number): void;
}

function Video({ media, name, type, start, onError }: VideoProps) {
  const player = useRef<HTMLVideoElement>(null);
  const fail = useEffectEvent(() => onError());

  useEffect(() => {
    const video = player.current!;
    const address = typeof media === 'string' ? media : URL.createObjectURL(media);
    const source = Object.assign(document.createElement('source'), { src: address }, type && { type });
    source.addEventListener('error', () => source.isConnected && fail());
    video.append(source);
    video.currentTime = start;
    return () => {
      // A video that has left the page would go on loading, and keep what it has.
      source.remove();
      video.load();
      if (typeof media !== 'string') URL.revokeObjectURL(address);
    };
  }, [media, start, type]);
  useEffect(() => pauseWhenCovered(player.current), []);

  return (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos have none
    <video
      ref={player}
      aria-label={name}
      controls
      playsInline
      vuzix-focus="true"
      onError={({ currentTarget }) => onError(currentTarget.currentTime)}
    />
  );
}
