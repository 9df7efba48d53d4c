import { useEffect, useRef } from 'react';

/** What the component was given when it was drawn the last time; nothing at first. Nothing uses it yet. */
export function usePrevious<T>(value: T): T | undefined {
  const previous = useRef<T>(undefined);
  useEffect(() => {
    previous.current = value;
  });
  // oxlint-disable-next-line react/refs -- what the last drawing left there is the answer
  return previous.current;
}
