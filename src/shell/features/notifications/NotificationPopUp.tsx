import { Suspense } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useService, useShell } from '../../core/useShell.ts';
import { createNotificationEars } from './notificationEars.ts';
import type { NotificationService } from './notificationService.ts';

const NotificationItem = lazyPart(async () => ({
  default: (await import('./NotificationItem.tsx')).NotificationItem,
}));

/** What just arrived, above every page. Always in the page itself, so that screen readers hear each new one. */
export function NotificationPopUp() {
  const service = useValue(useService(createNotificationEars).service);
  return <output>{service && <Latest popUp={service.popUp} />}</output>;
}

function Latest({ popUp }: Pick<NotificationService, 'popUp'>) {
  const { router } = useShell();
  const shown = useValue(popUp.current);
  const isInCall = useValue(router.current)?.name === 'conference';
  const classes = [
    'notification-pop-up position-top-right',
    shown?.isFading && 'fade-out',
    isInCall && 'dark-mode',
  ];
  return (
    shown && (
      <Suspense>
        <div key={shown.id} className={classes.filter(Boolean).join(' ')}>
          <NotificationItem notification={shown.record} />
        </div>
      </Suspense>
    )
  );
}
