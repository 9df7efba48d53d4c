import type { Broadcasts } from '../broadcasts.ts';
import type { Router } from '../router/router.ts';
import type { Dialogs } from './dialogs.ts';
import type { Panels } from './panels.ts';

interface Needs {
  broadcasts: Pick<Broadcasts, 'on'>;
  dialogs: Pick<Dialogs, 'bringBack' | 'isOpen' | 'makeWay'>;
  panels: Pick<Panels, 'open'>;
  router: Pick<Router, 'after' | 'current' | 'href' | 'settled'>;
}

/**
 * What the person wants to see now would open behind the dialogs, so they make way. One that is half filled comes back
 * with the page on which it was.
 */
export function makeWayForPages({ broadcasts, dialogs, panels, router }: Needs): void {
  const here = () => {
    const page = router.current.get();
    return page && router.href(page.name, page.params);
  };
  let left: string | null = null;

  const wishes = [
    'feature:pageOpened',
    'callControl:serviceSessionRequested',
    'notification:center:open',
  ] as const;
  for (const event of wishes) {
    broadcasts.on(event, () => {
      if (dialogs.isOpen()) left = here();
      dialogs.makeWay();
    });
  }

  async function comeBack() {
    // Whoever chooses something in a panel closes that first.
    await router.settled();
    if (left !== null && left === here() && panels.open.get() === null) dialogs.bringBack();
  }
  panels.open.watch(() => void comeBack());
  router.after(() => void comeBack());
}
