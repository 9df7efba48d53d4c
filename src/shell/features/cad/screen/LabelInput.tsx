import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState, type KeyboardEvent } from 'react';

import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { LabelInput as Wanted } from '../scene/sceneStatus.ts';
import { LONGEST_LABEL } from '../state/marks.ts';
import { ToolButton } from './ToolButton.tsx';

/** Where the empty box opens: at the pointer, but inside the window. */
const firstPlace = ({ x, y }: Wanted) => ({
  left: Math.min(x, innerWidth - 66),
  top: Math.min(y, innerHeight - 50),
});

const confirms = ({ key, ctrlKey, shiftKey, nativeEvent }: KeyboardEvent) =>
  key === 'Enter' && !ctrlKey && !shiftKey && !isComposing(nativeEvent);

export function LabelInput({ wanted, close }: { wanted: Wanted; close(): void }) {
  const t = useTexts();
  const whole = useRef<HTMLDivElement>(null);
  const isConfirming = useRef(false);
  const [text, setText] = useState('');
  const lines = text.split('\n');

  useLayoutEffect(() => {
    const box = whole.current;
    if (!box || !text) return;
    const left = Math.min(box.offsetLeft, innerWidth - 16 - box.offsetWidth);
    const top = Math.min(box.offsetTop, innerHeight - 20 - box.offsetHeight);
    Object.assign(box.style, { left: `${left}px`, top: `${top}px` });
  }, [text]);

  function create() {
    if (text.trim()) wanted.create(text);
    close();
  }

  /** A press elsewhere keeps what was written. Escape throws it away. */
  const leave = useEffectEvent(({ target }: Event) => {
    if (target instanceof Node && !whole.current?.contains(target)) create();
  });
  useEffect(() => {
    const life = new AbortController();
    document.addEventListener('pointerdown', leave, life);
    return () => life.abort();
  }, []);

  function pressKey(event: KeyboardEvent) {
    // The Enter that ends a composed word is known as such only while it goes down.
    isConfirming.current = confirms(event);
    if (isConfirming.current) event.preventDefault();
    if (event.key === 'Escape' && !isComposing(event.nativeEvent)) close();
  }

  return (
    <div ref={whole} className="cad-label-input" style={firstPlace(wanted)}>
      <textarea
        id="dddW-input-text"
        autoFocus
        aria-label={t('dialog.cadViewer.ariaLabel.labelText')}
        rows={lines.length}
        cols={Math.max(4, ...lines.map((line) => line.length + 1))}
        maxLength={LONGEST_LABEL}
        value={text}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={pressKey}
        onKeyUp={(event) => isConfirming.current && confirms(event) && create()}
      />
      <ToolButton
        id="dddW-input-check"
        icon="toggle:check_box"
        label={t('dialog.cadViewer.ariaLabel.addLabel')}
        onClick={create}
      />
    </div>
  );
}
