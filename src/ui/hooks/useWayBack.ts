import { useRef, type FocusEvent } from 'react';

/** For a picture that takes keys itself: Escape leads back to where they came from. */
export function useWayBack() {
  const last = useRef<HTMLElement>(null);
  return {
    onFocus({ relatedTarget }: FocusEvent<HTMLElement>) {
      // Nothing, when the keys come back from another window.
      if (relatedTarget) last.current = relatedTarget as HTMLElement;
    },
    goBack: () => last.current?.focus(),
  };
}
