import { topmostDialog } from '../../../ui/dialogs/leaveDialog.ts';
import { isComposing } from '../../../ui/inputs/isComposing.ts';

/** Keys that are pressed in a frame stay in it. Escape still reaches the dialog around it, unless the frame needed it. */
export function passEscape(frame: HTMLIFrameElement, life: { signal: AbortSignal }): void {
  const page = frame.contentDocument;
  page?.addEventListener(
    'keydown',
    (press) => {
      const { key, defaultPrevented } = press;
      if (key !== 'Escape' || isComposing(press) || defaultPrevented || topmostDialog(page)) return;
      frame.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    },
    life,
  );
}
