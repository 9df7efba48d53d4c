import { useEffect, useRef, useState, type KeyboardEvent } from 'react';

import '../settles.css';

/** In ms. The second tap of a double tap comes sooner, and nobody has read a new view by then. */
const REST = 500;

/**
 * Keeps a press that was meant for the last view from what has taken its place. Taps have to wait below an element with
 * the class `is-settling`, and so does a key, unless it has walked to its button. What is said is always meant.
 */
export function useSettling(view: string) {
  const [settled, setSettled] = useState<string>();
  const walked = useRef<string>(undefined);
  const isSettling = settled !== view;
  useEffect(() => {
    const timer = setTimeout(() => setSettled(view), REST);
    return () => clearTimeout(timer);
  }, [view]);

  return {
    isSettling,
    onKeyDownCapture(event: KeyboardEvent) {
      const isPress = event.key === 'Enter' || event.key === ' ';
      if (!isPress) walked.current = view;
      // A button hears each repetition of Enter.
      const isHeld = event.repeat && event.key === 'Enter';
      if (isPress && (isHeld || (isSettling && walked.current !== view))) event.preventDefault();
    },
  };
}
