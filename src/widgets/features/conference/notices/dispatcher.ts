import type { Widgets } from '../../../app/widgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { look, noticesFor } from './noticeRules.ts';
import { createNotices } from './notices.ts';

/** Tells what happens in the conference until `signal` ends. */
export function dispatchNotifications(
  { service, widgetsStore: store }: Pick<Widgets, 'service' | 'widgetsStore'>,
  signal: AbortSignal,
): void {
  const { showCustomSnackbar, hideSnackbar } = service(createNotices);
  let seen = conferenceSlice.of(store.getState());
  let sight = look(seen);
  const forget = store.subscribe(() => {
    const conference = conferenceSlice.of(store.getState());
    if (conference === seen) return;
    seen = conference;
    const before = sight;
    sight = look(conference, before);
    for (const { key, ...showing } of noticesFor(before, sight)) showCustomSnackbar(key, showing);
  });
  signal.addEventListener('abort', () => {
    forget();
    hideSnackbar();
  });
}
