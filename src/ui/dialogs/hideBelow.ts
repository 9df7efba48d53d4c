/** How many open windows hide each element: they may close in any order. */
const covers = new WeakMap<Element, number>();

/** A window is read alone also by screen readers that don't know `aria-modal`. Returns what ends that. */
export function hideBelow(window: Element): () => void {
  const hidden: Element[] = [];
  // A menu that has closed with the same press shows the page again first.
  const timer = setTimeout(() => {
    for (let one = window.previousElementSibling; one; one = one.previousElementSibling) {
      if (!covers.has(one) && one.hasAttribute('aria-hidden')) continue;
      covers.set(one, (covers.get(one) ?? 0) + 1);
      one.setAttribute('aria-hidden', 'true');
      hidden.push(one);
    }
  });
  return () => {
    clearTimeout(timer);
    for (const one of hidden) {
      const count = covers.get(one)! - 1;
      if (count > 0) covers.set(one, count);
      else {
        covers.delete(one);
        one.removeAttribute('aria-hidden');
      }
    }
  };
}
