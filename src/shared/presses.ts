/** Tells of the presses in which browsers let sounds begin: touching down, scrolling and Escape are none. */
export function followPresses(frame: Window, act: () => void, signal: AbortSignal): void {
  const look = () => {
    if (navigator.userActivation?.isActive) act();
  };
  for (const event of ['click', 'touchend', 'keydown'])
    frame.addEventListener(event, look, { capture: true, signal });
}
