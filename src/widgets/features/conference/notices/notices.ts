import { state } from '../../../../shared/state.ts';
import type { WidgetsStore } from '../../../app/store.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { noticeKinds, type Notice } from './noticeKinds.ts';
import { look, noticesFor } from './noticeRules.ts';

const SHOWN_FOR = 3000;
/** While others wait. */
const SHOWN_AT_LEAST = 1000;

const isSame = (one: Notice, other?: Notice) => one.kind === other?.kind && one.name === other.name;

/** One notice at a time; of a burst only the last stays for its full time. */
export function createNotices() {
  const current = state<Notice | undefined>(undefined);
  const waiting: Notice[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let shownAt = 0;
  let lasting: Notice | undefined;

  function plan({ kind }: Notice): void {
    clearTimeout(timer);
    if (!waiting.length && kind === lasting?.kind) return;
    const time = waiting.length ? SHOWN_AT_LEAST : SHOWN_FOR;
    timer = setTimeout(next, shownAt + time - Date.now());
  }

  function next(): void {
    shownAt = Date.now();
    const notice = waiting.shift() ?? lasting;
    current.set(notice);
    if (notice) plan(notice);
  }

  return {
    current,
    show(notice: Notice): void {
      const shown = current.get();
      if (noticeKinds[notice.kind].lastsUntil) lasting = notice;
      else if (lasting && noticeKinds[lasting.kind].lastsUntil === notice.kind) lasting = undefined;
      // What is so now stands last: the line may have come back while its loss still waits to be told.
      const earlier = waiting.findIndex((known) => isSame(notice, known));
      if (earlier >= 0) waiting.splice(earlier, 1);
      else if (!waiting.length && isSame(notice, shown)) return;
      waiting.push(notice);
      if (shown) plan(shown);
      else next();
    },
  };
}

export type Notices = ReturnType<typeof createNotices>;

/** Tells what changes in the conference until the returned function is called. */
export function followConference(
  store: Pick<WidgetsStore, 'getState' | 'subscribe'>,
  show: Notices['show'],
): () => void {
  let seen = conferenceSlice.of(store.getState());
  let sight = look(seen);
  return store.subscribe(() => {
    const conference = conferenceSlice.of(store.getState());
    if (conference === seen) return;
    seen = conference;
    const before = sight;
    sight = look(conference, before);
    noticesFor(before, sight).forEach(show);
  });
}
