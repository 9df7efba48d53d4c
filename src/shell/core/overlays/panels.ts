import { state, type Readable } from '../../../shared/state.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Router } from '../router/router.ts';

export type Panel = 'navigation' | 'notifications' | 'chat';

/** The panels that slide over a page, one at a time: the menu, the notification centre and a call's chat. */
export interface Panels {
  open: Readable<Panel | null>;
  /** Something new waits in the notification centre (`notification:status`). */
  hasUnread: Readable<boolean>;
  toggle(panel: Panel): void;
  close(): void;
}

interface Needs {
  broadcasts: Broadcasts;
  router: Pick<Router, 'before' | 'current'>;
}

export function createPanels({ broadcasts, router }: Needs): Panels {
  const open = state<Panel | null>(null);
  const hasUnread = state(false);

  const show = (panel: Panel) => () => open.set(panel);
  const hide = (panel: Panel) => () => {
    if (open.get() === panel) open.set(null);
  };

  broadcasts.on('SIDENAVIGATION:ACTION:OPEN', show('navigation'));
  broadcasts.on('SIDENAVIGATION:ACTION:CLOSE', hide('navigation'));
  broadcasts.on('notification:center:open', show('notifications'));
  broadcasts.on('notification:center:close', hide('notifications'));
  broadcasts.on('sidenavConference:close', hide('chat'));
  broadcasts.on('callControl:callEnded', hide('chat'));
  broadcasts.on('notification:status', ({ read }) => hasUnread.set(!read));
  broadcasts.on('AUTH:RESET', () => {
    open.set(null);
    hasUnread.set(false);
  });
  router.before((to) => {
    // What was opened before the first page came stays open. In the apps the end of the start opens that page once more.
    const shown = router.current.get();
    if (shown && shown.name !== to.name) open.set(null);
    return true;
  });

  return {
    open,
    hasUnread,
    toggle(panel) {
      broadcasts.send('availabilty:directive:close');
      open.set(open.get() === panel ? null : panel);
    },
    close: () => open.set(null),
  };
}
