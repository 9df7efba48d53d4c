import { state, type Readable } from '../../../shared/state.ts';

interface PassingItem {
  /** How long it stays, in ms (3000 unless told); 0 until it is hidden. */
  delay?: number;
}

export type Shown<Item> = Item & { id: number; isFading: boolean };

/** A place on the screen for one thing at a time, each until its time is up. */
export interface Passing<Item> {
  current: Readable<Shown<Item> | null>;
  /** What is there gives way after its fade. Returns the way to hide this item, which leaves a later one alone. */
  show(item: Item): () => void;
  /** Ends the current one now; the next comes after its fade. */
  fadeOut(): void;
  hide(): void;
  /** Ends the current one without a fade. */
  remove(): void;
  /** How long a fade takes, in ms. */
  getTransitionTime(): number;
  /** Ends everything, also what still waits. */
  clear(): void;
}

const TRANSITION_TIME = 420;
const DEFAULT_DELAY = 3000;

export function createPassing<Item extends PassingItem>(): Passing<Item> {
  const current = state<Shown<Item> | null>(null);
  let waiting: Shown<Item> | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let latest = 0;

  const after = (time: number, act: () => void) => {
    clearTimeout(timer);
    timer = setTimeout(act, time);
  };

  const open = (item: Shown<Item> | null) => {
    waiting = null;
    clearTimeout(timer);
    current.set(item);
    const delay = item?.delay ?? DEFAULT_DELAY;
    if (item && delay > 0) after(delay + TRANSITION_TIME, fadeOut);
  };

  const remove = () => open(waiting);

  function fadeOut() {
    const shown = current.get();
    if (!shown || shown.isFading) return;
    current.set({ ...shown, isFading: true });
    after(TRANSITION_TIME, remove);
  }

  const hide = (id: number) => {
    if (waiting?.id === id) waiting = null;
    const shown = current.get();
    if (shown?.id === id && !shown.isFading) after(TRANSITION_TIME, fadeOut);
  };

  return {
    current,
    fadeOut,
    remove,
    getTransitionTime: () => TRANSITION_TIME,
    show(item) {
      const next = { ...item, id: ++latest, isFading: false };
      const shown = current.get();
      if (shown && (shown.isFading || shown.delay !== 0)) {
        waiting = next;
        fadeOut();
      } else {
        open(next);
      }
      return () => hide(next.id);
    },
    hide: () => hide(latest),
    clear() {
      waiting = null;
      fadeOut();
    },
  };
}
