/** The control that has the focus, also one inside a frame; a frame that gets covered forgets which it was. */
export function focusedControl(): HTMLElement | null {
  const { activeElement } = document;
  const embedded = activeElement instanceof HTMLIFrameElement && activeElement.contentDocument;
  return (embedded && embedded.querySelector<HTMLElement>(':focus')) || (activeElement as HTMLElement | null);
}

const TEXT_FIELDS =
  ':is(textarea, [contenteditable], input:not([type=button], [type=checkbox], [type=radio]))';

export const isWriting = (): boolean => focusedControl()?.matches(TEXT_FIELDS) ?? false;
