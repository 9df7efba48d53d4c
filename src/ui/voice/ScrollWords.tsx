import { useKit } from '../kit.ts';

import './scrollWords.css';

interface ScrollWordsProps {
  up: string;
  down: string;
  onUp(): void;
  onDown(): void;
}

/** The HMT-1 offers every button by its name, also one that nobody sees: these scroll what has no other words for it. */
export function ScrollWords({ up, down, onUp, onDown }: ScrollWordsProps) {
  const { isHmt1 } = useKit();
  const hidden = { type: 'button', className: 'scroll-word', autoFocus: isHmt1, tabIndex: -1 } as const;
  return (
    <>
      <button {...hidden} id="scroll UP" aria-label={up} onClick={onUp} />
      <button {...hidden} id="scroll DOWN" aria-label={down} onClick={onDown} />
    </>
  );
}
