import { useLayoutEffect } from 'react';

/** Takes the window to its top with each new `key`. */
export function ScrollToTop() {
  useLayoutEffect(() => {
    window.scrollTo(0, 0);
  }, []);
  return null;
}
