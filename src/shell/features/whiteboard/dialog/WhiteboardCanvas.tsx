import { useLayoutEffect, useRef } from 'react';

import { useTexts } from '../../../core/texts/useTexts.ts';
import type { Desk } from '../drawing/desk.ts';
import { runCanvas } from '../drawing/runCanvas.ts';
import { boardSize } from '../drawing/sizes.ts';
import type { Session } from '../session.ts';

interface WhiteboardCanvasProps {
  session: Session;
  desk: Desk;
  picture: HTMLImageElement;
}

export function WhiteboardCanvas({ session, desk, picture }: WhiteboardCanvasProps) {
  const t = useTexts();
  const canvas = useRef<HTMLCanvasElement>(null);
  const { width, height } = boardSize(picture);

  useLayoutEffect(() => {
    const life = new AbortController();
    if (canvas.current) runCanvas(canvas.current, { session, desk, picture }, life.signal);
    return () => life.abort();
  }, [session, desk, picture]);

  return (
    <canvas
      ref={canvas}
      id="whiteboard-image"
      style={{ width: `min(100cqw, 100cqh * ${width / height})`, aspectRatio: width / height }}
    >
      {t('dialog.whiteboard.ariaLabel.board')}
    </canvas>
  );
}
