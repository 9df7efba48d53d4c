import type { ComponentProps } from 'react';
import { createPortal } from 'react-dom';

/** A dialog hides all that stands beside it from screen readers. */
function keepReadable(element: HTMLElement | null) {
  if (!element) return undefined;
  const uncover = () => element.removeAttribute('aria-hidden');
  const observer = new MutationObserver(uncover);
  observer.observe(element, { attributeFilter: ['aria-hidden'] });
  uncover();
  return () => observer.disconnect();
}

/** Says what is new above pages and dialogs. It is always in the page, so that screen readers hear each message. */
export const News = (props: ComponentProps<'output'>) =>
  createPortal(<output ref={keepReadable} {...props} />, document.body);
