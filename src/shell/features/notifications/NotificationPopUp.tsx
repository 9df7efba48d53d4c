import { Suspense } from 'react';

import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useValue } from '../../../ui/useValue.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createNotificationService } from './notificationService.ts';

const NotificationItem = lazyPart(async () => ({
  default: (await import('./NotificationItem.tsx')).NotificationItem,
}));

/** What just arrived, above every page. Always in the page itself, so that screen readers hear each new one. */
export function NotificationPopUp() {
  const { router } = useShell();
  const notificationService = useService(createNotificationService);
  const shown = useValue(notificationService.popUp.current);
  const isInCall = useValue(router.current)?.name === 'conference';
  const classes = [
    'notification-pop-up position-top-right',
    shown?.isFading && 'fade-out',
    isInCall && 'dark-mode',
  ];
  return (
    <output>
      {shown && (
        <Suspense>
          <div key={shown.id} className={classes.filter(Boolean).join(' ')}>
            <NotificationItem notification={shown.record} />
          </div>
        </Suspense>
      )}
    </output>
  );
}
