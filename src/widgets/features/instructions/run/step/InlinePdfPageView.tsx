import CircularProgress from '@mui/material/CircularProgress';
import { useCallback, useEffect, useRef, useState } from 'react';

import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { ListNotice } from '../../../../../ui/notices/ListNotice.tsx';
import { usePreventContextMenu } from '../../../../../ui/viewer/usePreventContextMenu.ts';
import { usePhrases } from '../../../../../ui/voice/useVoice.ts';
import { VoiceHint } from '../../../../../ui/voice/VoiceCommandChips.tsx';
import { useTexts } from '../../../../app/useWidgets.ts';
import { pagesOf } from './stepRules.ts';
import { drawPage, usePdf } from './usePdf.ts';

import './inlinePdf.css';

/** In percent. */
const ZOOM = { least: 50, most: 200, step: 10 };
const NARROW = 500;

type Command = 'zoomOut' | 'zoomIn' | 'previousPage' | 'nextPage';

interface InlinePdfPageViewProps {
  src: string;
  name?: string;
  /** The first and the last page; anything else stands for all. */
  range?: number[];
  voiceControlActive: boolean;
}

/** Pages of a document inside a step, one at a time. */
export function InlinePdfPageView(props: InlinePdfPageViewProps) {
  const t = useTexts();
  const [hasFailed, setFailed] = useState(false);
  const fail = useCallback(() => setFailed(true), []);
  return hasFailed ? (
    <ListNotice
      icon="error_outline"
      text={t('instructions.run.fileError')}
      onRetry={() => setFailed(false)}
    />
  ) : (
    <Pages {...props} onFailure={fail} />
  );
}

function Pages({ onFailure: tellFailure, ...props }: InlinePdfPageViewProps & { onFailure(): void }) {
  const { src, name, range, voiceControlActive } = props;
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  /** Which of the pages is shown, counted from 1. */
  const [turnedTo, setTurnedTo] = useState(1);
  const [chosenZoom, setZoom] = useState<number>();
  const [fittingZoom, setFittingZoom] = useState(100);
  const [room, setRoom] = useState(Infinity);
  const [firstHeight, setFirstHeight] = useState<number>();
  const area = useRef<HTMLElement>(null);
  const onFailure = useCallback(() => {
    // A failed document raises the event of a failed picture.
    area.current?.dispatchEvent(new Event('error'));
    tellFailure();
  }, [tellFailure]);
  const { pdf, progress } = usePdf(src, onFailure);
  usePreventContextMenu(area);
  useEffect(updateKeyFocus);

  const { first, last } = pagesOf(range, pdf?.numPages ?? 1);
  const count = last - first + 1;
  // The author may have taken pages away meanwhile.
  const position = pdf ? Math.min(turnedTo, count) : turnedTo;
  const page = first + position - 1;
  const zoom = chosenZoom ?? fittingZoom;
  const least = Math.min(ZOOM.least, fittingZoom);
  const smaller = ZOOM.step * (Math.ceil(zoom / ZOOM.step) - 1);
  const larger = ZOOM.step * (Math.floor(zoom / ZOOM.step) + 1);
  const spaceAround = room > NARROW ? 32 : 8;

  const measure = useCallback((frame: HTMLDivElement) => {
    const look = () => setRoom(frame.clientWidth || Infinity);
    const observer = new ResizeObserver(look);
    look();
    observer.observe(frame);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    if (!pdf) return;
    const life = new AbortController();
    // Until somebody zooms, a page is no wider than the screen.
    const zoomOf = (width: number) =>
      chosenZoom ?? Math.min(100, Math.floor((100 * (room - 2 * spaceAround)) / width));
    drawPage(pdf, page, zoomOf, life.signal).then(
      ({ canvas, height, percent }) => {
        canvas.style.margin = `${spaceAround}px`;
        area.current?.replaceChildren(canvas);
        setFirstHeight((known) => known ?? height);
        if (chosenZoom === undefined) setFittingZoom(percent);
      },
      () => life.signal.aborted || onFailure(),
    );
    return () => life.abort();
  }, [pdf, page, chosenZoom, room, spaceAround, onFailure]);

  const turn = (pages: number) => {
    setTurnedTo(position + pages);
    area.current?.scrollTo(0, 0);
  };
  const words = (command: Command) => t(`instructions.run.step.annyang.files.pdfviewer.${command}`);
  const turns = [
    { phrase: words('previousPage'), pages: -1 },
    { phrase: words('nextPage'), pages: 1 },
  ].filter(({ pages }) => position + pages >= 1 && position + pages <= count);
  usePhrases(
    Object.fromEntries(turns.map(({ phrase, pages }) => [phrase, () => turn(pages)])),
    voiceControlActive,
  );

  return (
    <div ref={measure} className="inline-pdf">
      <div className="inline-pdf-tools">
        <div>
          <IconButton
            icon="zoom_out"
            label={words('zoomOut')}
            disabled={zoom <= least}
            onClick={() => setZoom(smaller < least ? undefined : smaller)}
          />
          <output>{zoom}%</output>
          <IconButton
            icon="zoom_in"
            label={words('zoomIn')}
            disabled={zoom >= ZOOM.most}
            onClick={() => setZoom(larger)}
          />
        </div>
        <div>
          <IconButton
            icon="chevron_left"
            label={words('previousPage')}
            disabled={position <= 1}
            onClick={() => turn(-1)}
          />
          <output>
            {position} / {pdf ? count : '--'}
          </output>
          <IconButton
            icon="chevron_right"
            label={words('nextPage')}
            disabled={position >= count}
            onClick={() => turn(1)}
          />
        </div>
      </div>
      {voiceControlActive && count > 1 && (
        <div className="inline-pdf-hints">
          {turns.map(({ phrase }) => (
            <VoiceHint key={phrase} phrase={phrase} />
          ))}
        </div>
      )}
      {!pdf && (
        <div className="inline-pdf-progress">
          <CircularProgress
            variant="determinate"
            value={progress}
            size={60}
            thickness={4}
            aria-label={name || 'PDF'}
          />
          <small>{progress}%</small>
        </div>
      )}
      <section
        ref={area}
        className="inline-pdf-area"
        style={{ height: firstHeight && firstHeight + 2 * spaceAround }}
        hidden={!pdf}
        aria-label={name || 'PDF'}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keys scroll it
        tabIndex={0}
        vuzix-focus="true"
      />
    </div>
  );
}
