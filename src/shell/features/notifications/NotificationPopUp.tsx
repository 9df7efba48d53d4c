import { Suspense, useLayoutEffect, useRef, type ComponentProps } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { placeToast } from '../../../ui/notices/placeToast.ts';
import { News } from '../../components/News.tsx';
import { useService } from '../../core/useShell.ts';
import { createLateNotifications } from './lateNotifications.ts';
import type { NotificationService } from './notificationService.ts';

const NotificationItem = lazyPart(async () => ({
  default: (await import('./NotificationItem.tsx')).NotificationItem,
}));

/** What just arrived, above every page. */
export function NotificationPopUp() {
  const service = useValue(useService(createLateNotifications).service);
  return <News>{service && <Latest popUp={service.popUp} />}</News>;
}

function Latest({ popUp }: Pick<NotificationService, 'popUp'>) {
  const shown = useValue(popUp.current);
  return (
    shown && (
      <Suspense>
        <OffButtons
          key={shown.id}
          className={`notification-pop-up position-top-right${shown.isFading ? ' fade-out' : ''}`}
        >
          <NotificationItem notification={shown.record} />
        </OffButtons>
      </Suspense>
    )
  );
}

/** Places the notification below the top bar, or as far down as the middle where it would lie on small buttons. */
function OffButtons(props: ComponentProps<'div'>) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => placeToast(element.current!, { edge: 'top', reach: 0.6 }), []);
  return <div ref={element} {...props} />;
}
