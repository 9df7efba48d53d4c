export interface KeyFocus {
  start(): void;
  stop(): void;
  /** After the controls on screen changed. */
  update(): void;
}

interface KeyFocusOptions {
  /** Only glasses without any pointer need it. */
  isActive(): boolean;
  /**
   * Looks again by itself at every change of the page, and leaves the first step to the keys.
   * Otherwise the screens call `update`, and the focus keeps its place.
   */
  followsPage?: boolean;
}

const marker = 'vuzix-focus';

/** The marked controls that can be reached now; an open dialog keeps them inside itself. */
function reachable(): HTMLElement[] {
  const container =
    document.getElementById('presentation-modal') ??
    document.getElementById('confirmation-dialog') ??
    document;
  return [...container.querySelectorAll<HTMLElement>(`[${marker}]`)].filter(
    (element) =>
      element.offsetWidth > 0 &&
      element.offsetHeight > 0 &&
      getComputedStyle(element).opacity !== '0' &&
      !element.matches(':disabled'),
  );
}

/** Smart glasses have two keys: right and left walk through the marked controls of the page, round and round. */
export function createKeyFocus({ isActive, followsPage = false }: KeyFocusOptions): KeyFocus {
  let ring: HTMLElement[] = [];
  let current = -1;
  let running: AbortController | undefined;

  const focus = (index: number) => {
    ring[current]?.classList.remove('vuzix', 'focused');
    current = index;
    ring[index]?.classList.add('vuzix', 'focused');
    ring[index]?.focus();
  };

  const step = (event: KeyboardEvent) => {
    if (event.key === 'ArrowRight') focus((current + 1) % ring.length);
    if (event.key === 'ArrowLeft') focus((current <= 0 ? ring.length : current) - 1);
  };

  const build = (signal: AbortSignal) => {
    if (signal.aborted) return;
    const place = current;
    ring = reachable();
    current = -1;
    if (ring.length === 0) return;
    document.addEventListener('keyup', step, { signal });
    if (followsPage) return;
    const focused = ring.findIndex((element) => element === document.activeElement);
    focus(focused >= 0 ? focused : place >= 0 && place < ring.length ? place : 0);
  };

  const stop = () => {
    running?.abort();
    running = undefined;
    ring = [];
  };

  const start = () => {
    if (!isActive()) return;
    stop();
    const { signal } = (running = new AbortController());
    // The page finishes drawing first.
    setTimeout(build, 0, signal);
    if (!followsPage) return;
    const observer = new MutationObserver(start);
    observer.observe(document, { subtree: true, childList: true, attributeFilter: [marker] });
    signal.addEventListener('abort', () => observer.disconnect());
  };

  return { start, stop, update: start };
}
