import { isWayOut, topmostDialog } from './dialogs/leaveDialog.ts';

export interface KeyFocus {
  start(): void;
  stop(): void;
  /** Has to be called after the controls on the screen have changed. */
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

const WINDOWS =
  '#presentation-modal:not([inert]), #confirmation-dialog:not([inert]), .MuiPopover-root, .date-field-popup';

/** The open menu or dialog that keeps the keys inside itself. The latest stands above the others. */
function windowIn(page: Document): Element | undefined {
  const window = [...page.querySelectorAll(WINDOWS)].at(-1);
  const dialog = topmostDialog(page);
  if (!window || !dialog || window.contains(dialog)) return window ?? dialog;
  return window.compareDocumentPosition(dialog) & Node.DOCUMENT_POSITION_FOLLOWING ? dialog : window;
}

/** The marked controls that can be reached now. */
function reachable(page = document): HTMLElement[] {
  const container = windowIn(page) ?? page;
  const frame = container.querySelector<HTMLIFrameElement>('iframe#pdf-iframe');
  // While the conference is in front, the document beneath it is hidden, and its controls don't know.
  const pdf = frame && getComputedStyle(frame).visibility !== 'hidden' ? frame.contentDocument : null;
  // News lie on every window, and who is invited there can follow at once.
  const news = container === page ? [] : page.querySelectorAll('body > output');
  return [container, pdf, ...news]
    .flatMap((part) => [...(part?.querySelectorAll<HTMLElement>(`[${marker}]`) ?? [])])
    .filter(
      (element) =>
        element.offsetWidth > 0 &&
        element.offsetHeight > 0 &&
        // A checkbox lies transparent above its drawing.
        (element.matches('input') || getComputedStyle(element).opacity !== '0') &&
        getComputedStyle(element).visibility !== 'hidden' &&
        !element.matches(':disabled, .Mui-disabled, [inert] *, details:not([open]) > :not(summary) *'),
    );
}

/** The controls of the other app: of the page around this frame, or of the frame in this page. */
function nextDoor(): HTMLElement[] {
  const frame = document.querySelector<HTMLIFrameElement>('iframe[name="rc-frame"]:not([inert] *)');
  // Around a frame that fills the screen nothing takes the focus.
  const around = document.fullscreenElement ? undefined : window.frameElement?.ownerDocument;
  const page = around ?? frame?.contentDocument;
  return page && !windowIn(document) ? reachable(page) : [];
}

const hasFocus = (element: HTMLElement) =>
  element.ownerDocument.activeElement === element && element.ownerDocument.hasFocus();

/** A frame that draws anew must not take the keys from somebody who works in the page around it. */
function isBusyOutside() {
  const page = window.frameElement?.ownerDocument;
  return page !== undefined && (windowIn(page) !== undefined || nextDoor().some(hasFocus));
}

const isStep = (key: string) => key === 'ArrowRight' || key === 'ArrowLeft';

/** Whether a press on this element would end or destroy something. Then only a key step puts the focus there. */
const isByStepOnly = (element: HTMLElement) => element.hasAttribute('vuzix-by-step');

/** People open a dialog for its main answer, and hardly ever to close it. */
function distance(control: HTMLElement) {
  if (control.matches('.dialog-actions .is-primary')) return 0;
  return isWayOut(control) ? 2 : 1;
}

const heldMarker = 'vuzix-held';

const isHeld = ({ target }: KeyboardEvent) => target instanceof Element && target.hasAttribute(heldMarker);

/** Takes hold of a slider, so that right and left move it, or lets it go again. */
function toggleHold(slider: HTMLInputElement) {
  if (!slider.toggleAttribute(heldMarker)) return;
  slider.addEventListener('blur', () => slider.removeAttribute(heldMarker), { once: true });
}

/** The select key arrives as Enter, by which a browser works neither boxes nor sliders. */
function select(event: KeyboardEvent) {
  const { key, repeat, target } = event;
  if (key !== 'Enter' || !(target instanceof HTMLInputElement)) return;
  if (!['checkbox', 'radio', 'range'].includes(target.type)) return;
  event.preventDefault();
  if (repeat) return;
  if (target.type === 'range') toggleHold(target);
  else target.click();
}

/**
 * Keeps a key's step from the page, or tabs, tags and sliders that are only passed by would change with the same press.
 */
function keepSteps(event: KeyboardEvent) {
  if (!isStep(event.key) || isHeld(event) || reachable().length === 0) return;
  event.preventDefault();
  event.stopPropagation();
}

/** Smart glasses have two keys: right and left walk through the marked controls of the page, round and round. */
export function createKeyFocus({ isActive, followsPage = false }: KeyFocusOptions): KeyFocus {
  /** Stays while the controls change, so that a page that is drawn again keeps the place. */
  let place = -1;
  /** The open window to which the place belongs. In the next one the same place is another control. */
  let container: Element | undefined;
  /** The person has pressed a key there: from now on the focus is theirs. */
  let isTheirs = false;
  let running: AbortController | undefined;
  let nextLook: ReturnType<typeof setTimeout>;

  const focus = (ring: HTMLElement[], next: number) => {
    place = (next + ring.length) % ring.length;
    // A PDF frame draws its controls unnoticed, after the last look at the page.
    if (running) listenTo(ring[place]!.ownerDocument, running.signal);
    ring[place]!.focus();
  };

  const step = (event: KeyboardEvent) => {
    const { key } = event;
    if (!isStep(key) || isHeld(event)) return;
    isTheirs = true;
    // Long lists draw their rows while the keys walk through them.
    const ring = reachable();
    const isForward = key === 'ArrowRight';
    const focused = ring.findIndex(hasFocus);
    // Shell and frame make one round, or people who are in the one could never reach the other.
    const isAtEnd = ring.length === 0 || focused === (isForward ? ring.length - 1 : 0);
    const beyond = isAtEnd ? nextDoor().at(isForward ? 0 : -1) : undefined;
    if (beyond) return beyond.focus();
    if (ring.length === 0) return;
    const from = focused >= 0 ? focused : place;
    const next = from < 0 ? ring.findIndex((control) => !isByStepOnly(control)) : from + 1;
    focus(ring, isForward ? Math.max(next, 0) : Math.max(from, 0) - 1);
  };

  const notePress = ({ repeat }: KeyboardEvent) => {
    isTheirs ||= !repeat;
  };

  const listenTo = (page: Document, signal: AbortSignal) => {
    page.addEventListener('keydown', notePress, { signal, capture: true });
    page.addEventListener('keydown', keepSteps, { signal, capture: true });
    page.addEventListener('keydown', select, { signal });
    page.addEventListener('keyup', step, { signal });
  };

  const build = (signal: AbortSignal) => {
    if (signal.aborted) return;
    const ring = reachable();
    const present = windowIn(document);
    // The page after one without any controls, such as a call, is a new one.
    if (present !== container || (followsPage && ring.length === 0)) {
      place = -1;
      isTheirs = false;
    }
    container = present;
    // Keys that are pressed inside the PDF frame are heard there only.
    for (const page of new Set([document, ...ring.map(({ ownerDocument }) => ownerDocument)])) {
      listenTo(page, signal);
    }
    if (followsPage || ring.length === 0 || isBusyOutside()) return;
    const focused = ring.find(hasFocus);
    const harmless = ring.filter((control) => !isByStepOnly(control));
    const [best] = harmless.toSorted((one, other) => distance(one) - distance(other));
    // The main answer takes the focus as soon as it can be pressed, unless the person is at work elsewhere.
    const isKept = isTheirs || focused?.matches('input, textarea') || !best;
    if (focused && (isKept || distance(focused) <= distance(best))) return focus(ring, ring.indexOf(focused));
    const former = ring[place];
    const next = !focused && former && harmless.includes(former) ? former : best;
    if (next) return focus(ring, ring.indexOf(next));
    // Until a harmless control comes, the keys must still arrive in this frame.
    place = -1;
    window.focus();
  };

  const stop = () => {
    running?.abort();
    running = undefined;
  };

  const start = () => {
    if (!isActive()) return;
    const isRunning = running !== undefined;
    const { signal } = (running ??= new AbortController());
    // The page finishes drawing first.
    clearTimeout(nextLook);
    nextLook = setTimeout(build, 0, signal);
    if (isRunning) return;
    // The class stands on the page, since controls write their own classes when they get the focus.
    document.documentElement.classList.add('vuzix');
    if (!followsPage) return;
    const observer = new MutationObserver(start);
    observer.observe(document, { subtree: true, childList: true, attributeFilter: [marker] });
    signal.addEventListener('abort', () => observer.disconnect());
  };

  return { start, stop, update: start };
}
