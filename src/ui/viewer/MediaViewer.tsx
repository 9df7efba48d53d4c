import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { useKit } from '../kit.ts';
import { usePhrases } from '../voice/useVoice.ts';
import type { ViewerCommand } from './commands.ts';
import { ImageViewer } from './ImageViewer.tsx';
import { readItem, type MediaItem } from './mediaItem.ts';
import { PdfViewer } from './PdfViewer.tsx';
import { useBackdropClick } from './useBackdropClick.ts';
import { VideoViewer } from './VideoViewer.tsx';
import { ViewerButton } from './ViewerButton.tsx';

import './mediaViewer.css';

export interface MediaViewerProps {
  files: MediaItem[];
  /** Where to start. */
  index?: number;
  close(): void;
  voiceControlActive?: boolean;
  disablePDFDownload?: boolean;
}

/** Fields and sliders need the arrows for themselves. */
const usesArrows = (target: EventTarget | null) =>
  target instanceof Element && target.matches('input, select, textarea');

/** Shows one file of a list at a time, filling the layer that its owner puts it in. */
export default function MediaViewer(props: MediaViewerProps) {
  const { files, index = 0, close, voiceControlActive = false, disablePDFDownload } = props;
  const { t, server, isHmt1, isDesktopBrowser, updateKeyFocus } = useKit();
  const [chosen, setPosition] = useState(index);
  // The list may have become shorter.
  const position = Math.max(0, Math.min(chosen, files.length - 1));
  const imageCommands = useRef<(() => void)[]>([]);

  const backdrop = useBackdropClick(close);
  const item = files[position];
  const { kind, src, name } = item ? readItem(item, server) : {};
  const hasSeveral = files.length > 1;
  const next = () => setPosition((position + 1) % files.length);
  const previous = () => setPosition((position || files.length) - 1);

  useEffect(updateKeyFocus, [updateKeyFocus, kind]);

  const answerKey = useEffectEvent(({ key, target, defaultPrevented }: KeyboardEvent) => {
    if (key === 'Escape') close();
    const isPlayerOnFullscreen = document.fullscreenElement?.matches('.video-frame');
    if (defaultPrevented || isPlayerOnFullscreen || usesArrows(target)) return;
    if (key === 'ArrowRight') next();
    if (key === 'ArrowLeft') previous();
  });
  useEffect(() => {
    if (!isDesktopBrowser) return;
    const listener = (event: KeyboardEvent) => answerKey(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, [isDesktopBrowser]);

  const phrase = (command: ViewerCommand) => t(`instructions.run.step.annyang.files.${command}`);
  usePhrases(
    {
      [phrase('close')]: close,
      ...(hasSeveral && { [phrase('next')]: next, [phrase('previous')]: previous }),
      ...(kind === 'image' && {
        [phrase('zoomIn')]: () => imageCommands.current[0]?.(),
        [phrase('zoomOut')]: () => imageCommands.current[1]?.(),
        [phrase('reset')]: () => imageCommands.current[2]?.(),
      }),
    },
    voiceControlActive,
  );

  const button = (command: ViewerCommand, icon: string, onPress: () => void) => (
    <ViewerButton
      className={`is-${command}`}
      icon={icon}
      phrase={phrase(command)}
      showsPhrase={voiceControlActive || isHmt1}
      placement="bottom"
      onPress={onPress}
    />
  );
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- the owner's layer does what the element would do again
      role="dialog"
      aria-label={`${name ?? ''} ${position + 1} / ${files.length}`}
      className="media-viewer"
      {...backdrop}
    >
      {files.length > 0 && button('close', 'close', close)}
      {hasSeveral && button('previous', 'chevron_left', previous)}
      {hasSeveral && button('next', 'chevron_right', next)}
      {src && kind === 'image' && (
        <ImageViewer
          key={position}
          src={src}
          name={name}
          voiceControlActive={voiceControlActive}
          assignImageCommands={(...commands) => {
            imageCommands.current = commands;
          }}
        />
      )}
      {src && kind === 'video' && <VideoViewer key={position} src={src} />}
      {src && kind === 'application' && (
        <PdfViewer key={position} src={src} name={name} disablePDFDownload={disablePDFDownload} />
      )}
      {hasSeveral && (
        <div aria-hidden className={`viewer-dots${isHmt1 ? ' is-small' : ''}`}>
          {files.map((_, dot) => (
            <span key={dot} className={dot === position ? 'is-current' : undefined} />
          ))}
        </div>
      )}
    </div>
  );
}
