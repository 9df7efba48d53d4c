/** Tells of the presses in which browsers let sounds begin: touching down, scrolling and Escape are none. */
export function followPresses(frame: Window, act: () => void, signal: AbortSignal): void {
  const look = () => {
    // The web views of older phones can't say.
    if (navigator.userActivation?.isActive !== false) act();
  };
  for (const event of ['click', 'touchend', 'keydown'])
    frame.addEventListener(event, look, { capture: true, signal });
}
