import { readingTime } from '../../../../shared/readingTime.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { memberName } from '../memberName.ts';
import { customSnackbars, type NoticeKey, type Showing } from './customSnackbars.ts';

/** In ms. A notice stays at least so long when others wait. */
const SHOWN_AT_LEAST = 1000;

export interface ShownNotice {
  /** The number of this showing. With a new one the same text is seen to come again. */
  id: number;
  key: NoticeKey;
  message: string;
  icon?: string;
  variant?: 'error';
  autoHideDuration: number;
  /** The notice keeps its full time although others wait. */
  isQueued: boolean;
}

/** The conference's notices, one at a time; of a burst only the last stays for its full time. */
export function createNotices({
  translationService,
}: {
  translationService: Pick<Widgets['translationService'], 'get'>;
}) {
  const currentSnackbar = state<ShownNotice | undefined>(undefined);
  let waiting: ShownNotice[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let shownAt = 0;
  let count = 0;
  let lasting: (ShownNotice & Pick<Showing, 'lastsUntil'>) | undefined;

  function plan(notice: ShownNotice): void {
    clearTimeout(timer);
    if (!waiting.length && notice.key === lasting?.key) return;
    const givesWay = waiting.length > 0 && !notice.isQueued;
    timer = setTimeout(next, shownAt + (givesWay ? SHOWN_AT_LEAST : notice.autoHideDuration) - Date.now());
  }

  function next(): void {
    shownAt = Date.now();
    const notice = waiting.shift() ?? lasting;
    currentSnackbar.set(notice);
    if (notice) plan(notice);
  }

  function textOf(key: NoticeKey, { translationReplacement = {}, message }: Showing = {}): string {
    const { translationKey } = customSnackbars[key];
    const t = translationService.get();
    const places = Object.entries(translationReplacement).map(([place, value]) => [
      place,
      value && memberName(t, value),
    ]);
    const text = translationKey && t(translationKey, Object.fromEntries(places));
    return text || message || 'Undefined';
  }

  function show(key: NoticeKey, showing: Showing, isQueued: boolean): void {
    const { disabled, variant, ...entry } = customSnackbars[key];
    if (disabled) return;
    const message = textOf(key, showing);
    const { icon, autoHideDuration = readingTime(message), lastsUntil }: Showing = { ...entry, ...showing };
    const notice = { id: ++count, key, message, icon, variant, autoHideDuration, isQueued };
    const shown = currentSnackbar.get();
    if (lastsUntil) lasting = { ...notice, lastsUntil };
    else if (key === lasting?.lastsUntil) lasting = undefined;
    // The newest notice stands last: the line may have come back while the notice of its loss still waits. But chat
    // messages count each time: "left, right, left" is a way.
    if (key !== 'CHAT_MESSAGE') {
      if (!waiting.length && notice.message === shown?.message) return;
      waiting = waiting.filter(({ message }) => message !== notice.message);
    }
    waiting = [...waiting, notice];
    if (shown) plan(shown);
    else next();
  }

  return {
    currentSnackbar,
    textOf,
    /** The notice that was asked for last, while it shows or waits. */
    shownLast: () => (waiting.at(-1) ?? currentSnackbar.get())?.key,
    /** `showCustomSnackbar('PARTICIPANT_LEFT', { translationReplacement: { '${0}': name } })` */
    showCustomSnackbar: (key: NoticeKey, showing: Showing = {}) => show(key, showing, false),
    /** Shows a notice that must be read: it stays for its full time, whatever follows. */
    addSnackbarToQueue: (key: NoticeKey, showing: Showing = {}) => show(key, showing, true),
    /** Takes away the notice on display and all that wait. */
    hideSnackbar(): void {
      clearTimeout(timer);
      waiting = [];
      lasting = undefined;
      currentSnackbar.set(undefined);
    },
  };
}
