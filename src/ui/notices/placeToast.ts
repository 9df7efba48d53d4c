import { freePlace } from './freePlace.ts';

const CONTROLS = 'a[href], button, input, select, textarea, label, [role="combobox"], [role="group"]';
/**
 * What is wrong with a field stands below it, and a toast often speaks of just that. A button in an alert answers somebody
 * who waits.
 */
const URGENT = '.MuiFormHelperText-root.Mui-error, [role="alert"] button';
const URGENT_WEIGHT = 3;
/** Covered only where the toast would otherwise lie on a control. */
const LANDMARKS =
  'h1, nav, .dialog-heading, .dialog-actions, .cookie-notice, .notice, output, .question-text, .dialog-content p, .badge-icon, [role="log"] article';
const LANDMARK_WEIGHT = 0.001;
const FINGER = 48;
const LOOK_AGAIN = 250;

/**
 * Whether an element takes no press, like a control that has just come by itself: a press in its place hits what is
 * around it.
 */
const takesNoPress = (element: Element) => getComputedStyle(element).pointerEvents === 'none';

type Lane = Pick<DOMRect, 'left' | 'right'>;

/** What lies on top in the toast's lane of a page and of its frames, in the coordinates of that page. */
function boxesInSight(selector: string, page: Document, toast: Element, lane: Lane): DOMRect[] {
  return [...page.querySelectorAll(`${selector}, iframe`)].flatMap((element) => {
    if (element.contains(toast) || toast.contains(element)) return [];
    const box = element.getBoundingClientRect();
    // Asking what lies on top is slow.
    if (box.right <= lane.left || box.left >= lane.right) return [];
    // Either end may be scrolled away.
    const isOnTop = [box.top + 2, box.top + box.height / 2, box.bottom - 2].some((y) => {
      const hits = page.elementsFromPoint(box.left + box.width / 2, y);
      const hit = hits.find((hit) => !toast.contains(hit)) ?? null;
      return element.contains(hit) || (hit?.contains(element) && takesNoPress(element));
    });
    // News that let presses through are never hit.
    const isNews = box.height > 0 && element.closest('output');
    if (!isOnTop && !isNews) return [];
    if (!element.matches('iframe')) return [box];
    const innerLane = { left: lane.left - box.x, right: lane.right - box.x };
    const inner = element.contentDocument
      ? boxesInSight(selector, element.contentDocument, toast, innerLane)
      : [];
    // What runs on below the frame's edge is out of sight.
    return inner.map(
      ({ x, y, width, height }) => new DOMRect(box.x + x, box.y + y, width, Math.min(height, box.height - y)),
    );
  });
}

interface Stand {
  edge: 'top' | 'bottom';
  /** Selector of what takes the place of the window's lower edge. */
  anchor?: string;
  /** The share of the window, from that edge on, in which it may begin. */
  reach?: number;
}

function place(toast: HTMLElement, { edge, anchor, reach = 1 }: Stand): void {
  toast.style[edge] = '';
  const own = Number.parseFloat(getComputedStyle(toast)[edge]) || 0;
  // The anchor's lower edge takes the place of the window's.
  const anchored = anchor && edge === 'bottom' ? document.querySelector(anchor) : null;
  const least = own + (anchored ? innerHeight - anchored.getBoundingClientRect().bottom : 0);

  const { left, right } = toast.getBoundingClientRect();
  const height = toast.offsetHeight;
  const inTheWay = (selector: string, weight: number) =>
    boxesInSight(selector, document, toast, { left, right }).flatMap((box) => {
      const share = (Math.min(box.right, right) - Math.max(box.left, left)) / box.width;
      // A wide control can be pressed all along its rim; a small one is soon gone.
      const smallness = FINGER / Math.max(box.width, FINGER);
      const from = edge === 'top' ? box.top : innerHeight - box.bottom;
      return share > 0 ? [{ from, to: from + box.height, weight: share * smallness * weight }] : [];
    });
  const obstacles = [
    ...inTheWay(CONTROLS, 1),
    ...inTheWay(URGENT, URGENT_WEIGHT),
    ...inTheWay(LANDMARKS, LANDMARK_WEIGHT),
  ];
  const most = Math.min(innerHeight * reach, innerHeight - height - own);
  toast.style[edge] = `${freePlace(obstacles, height, least, most)}px`;
}

/** Keeps a toast so far from its edge of the window that it is in nobody's way. Returns the way to stop. */
export function placeToast(toast: HTMLElement, stand: Stand): () => void {
  place(toast, stand);
  // Pages and dialogs come, go and scroll below it, in frames too, and no event tells of all that.
  const timer = setInterval(place, LOOK_AGAIN, toast, stand);
  return () => clearInterval(timer);
}
