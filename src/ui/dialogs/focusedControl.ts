/** The control that has the focus in an embedded screen. */
export function focusedInFrame() {
  const frame = document.activeElement;
  return frame instanceof HTMLIFrameElement
    ? frame.contentDocument?.querySelector<HTMLElement>(':focus')
    : null;
}
