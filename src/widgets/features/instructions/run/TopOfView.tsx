import { useEffect, useRef } from 'react';

/** With each new `key` the window goes back here, and so does a focus whose button has gone or was disabled. */
export function TopOfView() {
  const top = useRef<HTMLDivElement>(null);
  useEffect(() => {
    window.scrollTo(0, 0);
    if (document.hasFocus() && document.activeElement?.matches('body, :disabled')) top.current?.focus();
  }, []);
  return <div ref={top} className="visually-hidden" tabIndex={-1} />;
}
