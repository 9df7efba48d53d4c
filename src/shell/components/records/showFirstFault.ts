import { flushSync } from 'react-dom';

/** Leads to the first of what `note` marks. On a slow device the next frame may come before that is drawn. */
export function showFirstFault(form: { current: HTMLElement | null }, note: () => void): void {
  flushSync(note);
  requestAnimationFrame(() => {
    const field = form.current?.querySelector<HTMLElement>('[aria-invalid="true"]');
    if (field) field.focus();
    else form.current?.querySelector('[role="alert"]:not(:empty)')?.scrollIntoView({ block: 'nearest' });
  });
}
