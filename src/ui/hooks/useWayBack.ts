import { useRef, type FocusEvent } from 'react';

/** Lets Escape lead back from a picture that takes keys itself, to the place from which the focus came. */
export function useWayBack() {
  const last = useRef<HTMLElement>(null);
  return {
    onFocus({ relatedTarget }: FocusEvent<HTMLElement>) {
      // Null when the focus comes back from another window.
      if (relatedTarget) last.current = relatedTarget as HTMLElement;
    },
    goBack: () => last.current?.focus(),
  };
}
