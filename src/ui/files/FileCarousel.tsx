import { useCallback, useState, type ReactNode } from 'react';

import type { MediaFile } from '../../protocol/files.ts';
import { ControlledTooltip } from '../cards/ControlledTooltip.tsx';
import { Icon } from '../icons/Icon.tsx';
import { useKit } from '../kit.ts';
import { usePhrases } from '../voice/useVoice.ts';
import type { FileKind } from './fileKinds.ts';

import './fileCarousel.css';

const CARD_WIDTH = 200;

interface FileCarouselProps {
  kind: FileKind;
  files: MediaFile[];
  voiceControlActive: boolean;
  /** Changes with the list that the files come from: then it starts again with the first. */
  listKey: string;
  onOpen(file: MediaFile): void;
  /** A file's card. */
  children(file: MediaFile, position: number): ReactNode;
}

/** The files of one kind side by side, as many as there is room for. */
export function FileCarousel(props: FileCarouselProps) {
  const { kind, files, voiceControlActive, listKey, onOpen, children } = props;
  const { t, isVuzix, isHmt1 } = useKit();
  const [width, setWidth] = useState(0);
  const slides = Math.max(1, Math.floor(width / CARD_WIDTH));
  const layout = `${width} ${listKey}`;
  const [place, setPlace] = useState({ layout, index: 0 });
  const index = place.layout === layout ? place.index : 0;

  const measure = useCallback((area: HTMLDivElement) => {
    const observer = new ResizeObserver(() => setWidth(area.clientWidth));
    setWidth(area.clientWidth);
    observer.observe(area);
    return () => observer.disconnect();
  }, []);

  const show = (next: number) => setPlace({ layout, index: Math.min(Math.max(0, next), files.length - 1) });
  const showFocused = (position: number) => {
    if (position < index) show(position);
    if (position >= index + slides) show(position - slides + 1);
  };

  usePhrases(
    {
      [`${t(kind.open)}*index`]: (spoken) => {
        const file = files[Number(spoken) - 1];
        if (file) onOpen(file);
      },
      [t(kind.next)]: () => show(index + 1),
      [t(kind.previous)]: () => show(index - 1),
    },
    voiceControlActive,
  );

  const hasArrows = files.length > slides && (!isVuzix || isHmt1);
  const arrow = (icon: string, words: string, isEnabled: boolean, next: number) => (
    <ControlledTooltip
      title={words}
      placement="bottom"
      open={hasArrows && isEnabled && (voiceControlActive || isHmt1)}
      item={
        <button
          type="button"
          className="file-carousel-arrow"
          style={hasArrows ? undefined : { visibility: 'hidden' }}
          aria-label={words}
          disabled={!hasArrows || !isEnabled}
          onClick={() => show(next)}
          vuzix-focus={isEnabled ? 'true' : undefined}
        >
          <Icon name={icon} size={40} />
        </button>
      }
    />
  );

  return (
    <section className="file-carousel" aria-label={t(kind.title)}>
      <p>
        {t(kind.title)} ({files.length})
      </p>
      <div className="file-carousel-row">
        {arrow('chevron_left', t(kind.previous), index > 0, index - 1)}
        <div className="file-carousel-area" ref={measure}>
          <ul style={{ translate: `${(-100 * index) / slides}%` }}>
            {files.map((file, position) => (
              // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- follows the card's focus
              <li
                key={file.id}
                style={{ flexBasis: `${100 / slides}%` }}
                onFocus={() => showFocused(position)}
              >
                {children(file, position)}
              </li>
            ))}
          </ul>
        </div>
        {arrow('chevron_right', t(kind.next), index < files.length - slides, index + 1)}
      </div>
    </section>
  );
}
