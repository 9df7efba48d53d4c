/** A window is read alone also by screen readers that don't know `aria-modal`. Returns what ends that. */
export function hideBelow(window: Element): () => void {
  const hidden: Element[] = [];
  // A menu that has closed with the same press shows the page again first.
  const timer = setTimeout(() => {
    for (let one = window.previousElementSibling; one; one = one.previousElementSibling) {
      if (one.hasAttribute('aria-hidden')) continue;
      one.setAttribute('aria-hidden', 'true');
      hidden.push(one);
    }
  });
  return () => {
    clearTimeout(timer);
    for (const one of hidden) one.removeAttribute('aria-hidden');
  };
}
