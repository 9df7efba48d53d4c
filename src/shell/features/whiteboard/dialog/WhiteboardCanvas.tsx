import { useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react';

import { useIsMagnified } from '../../../../ui/hooks/useIsMagnified.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useWayBack } from '../../../../ui/hooks/useWayBack.ts';
import { KeyCross } from '../../../../ui/KeyCross.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { BoardControls } from '../drawing/boardControls.ts';
import { createDrawingByKeys } from '../drawing/drawByKeys.ts';
import type { Gestures } from '../drawing/gestures.ts';
import { runCanvas } from '../drawing/runCanvas.ts';
import { boardSize } from '../drawing/sizes.ts';
import type { Session } from '../session.ts';

interface WhiteboardCanvasProps {
  session: Session;
  isSpectator: boolean;
  controls: BoardControls;
  gestures: Gestures;
  picture: HTMLImageElement;
}

export function WhiteboardCanvas({
  session,
  isSpectator,
  controls,
  gestures,
  picture,
}: WhiteboardCanvasProps) {
  const t = useTexts();
  const canvas = useRef<HTMLCanvasElement>(null);
  const { width, height } = boardSize(picture);
  const [byKeys] = useState(() => createDrawingByKeys(gestures, controls, { width, height }));
  const cross = useValue(byKeys.cross);
  const { onFocus, goBack } = useWayBack();
  const isMagnified = useIsMagnified();

  useLayoutEffect(() => {
    const life = new AbortController();
    const parts = { session, isSpectator, controls, gestures, picture };
    if (canvas.current) runCanvas(canvas.current, parts, life.signal);
    return () => life.abort();
  }, [session, isSpectator, controls, gestures, picture]);

  function pressKey(event: KeyboardEvent) {
    const { key, shiftKey, repeat, ctrlKey, metaKey, altKey } = event;
    if (ctrlKey || metaKey || altKey) return;
    const isUsed = byKeys.press(key, { isFine: shiftKey, isRepeated: repeat });
    if (isUsed) event.preventDefault();
    else if (key === 'Escape') goBack();
    // A text that was placed is sent from its field, by the next Enter.
    if ((key === 'Enter' || key === ' ') && controls.choices.get().pendingText)
      document.querySelector<HTMLElement>('.whiteboard-text-editor input')?.focus();
  }

  const keys = {
    role: 'application',
    'aria-label': t('dialog.whiteboard.ariaLabel.keys'),
    tabIndex: 0,
    onKeyDown: pressKey,
    onFocus,
    onBlur: byKeys.lift,
  };
  return (
    <div
      className="whiteboard-board"
      data-magnified={isMagnified || undefined}
      style={{ width: `min(100cqw, 100cqh * ${width / height})`, aspectRatio: width / height }}
      {...(isSpectator ? {} : keys)}
    >
      <canvas ref={canvas} id="whiteboard-image">
        {t('dialog.whiteboard.ariaLabel.board')}
      </canvas>
      <KeyCross {...cross} />
    </div>
  );
}
