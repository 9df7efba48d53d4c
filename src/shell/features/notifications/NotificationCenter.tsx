import { useEffect, useMemo, useRef, useState, type FocusEvent } from 'react';

import { writeDate } from '../../../shared/dates.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { wordsOf } from './categories.ts';
import { NotificationItem } from './NotificationItem.tsx';
import { createNotificationService } from './notificationService.ts';
import { groupNotifications, type NotificationGroup } from './rules.ts';

/** Everything that happened to the signed-in user, until they delete it. */
export default function NotificationCenter() {
  const { panels } = useShell();
  const notificationService = useService(createNotificationService);
  const t = useTexts();
  const notifications = useValue(notificationService.notifications);
  const status = useValue(notificationService.status);
  const groups = useMemo(() => groupNotifications(notifications), [notifications]);
  const { element, onFocus } = useNextFocus();

  const notices = {
    loading: <Loader size="big" />,
    failed: (
      <ListNotice
        icon="cloud_off"
        text={t('general.label.systemNotReachable')}
        onRetry={() => void notificationService.initialize()}
      />
    ),
    ready: <ListNotice icon="notifications_none" text={t('views.notifications.directive.noNotifications')} />,
  };
  return (
    <div ref={element} className="notification-center" onFocus={onFocus}>
      <header>
        <h2>{t('views.notifications.directive.title')}</h2>
        <IconButton icon="navigation:close" label={t('general.button.close')} onClick={panels.close} />
      </header>
      <div className="notification-list">
        {groups.map((group) => (
          <Group key={group.id} group={group} />
        ))}
        {groups.length === 0 && notices[status]}
      </div>
      {groups.length > 0 && (
        <footer>
          <button type="button" className="bar-button" onClick={notificationService.dismissAllNotifications}>
            <Icon name="delete_sweep" />
            {t('views.notification.directive.deleteAll')}
          </button>
        </footer>
      )}
    </div>
  );
}

const latestFirst = (a: { date: string }, b: { date: string }) => Date.parse(b.date) - Date.parse(a.date);

function Group({ group: { content } }: { group: NotificationGroup }) {
  const { texts } = useShell();
  const t = useTexts();
  const [isExpanded, setExpanded] = useState(false);

  const isStack = content.length > 1;
  const shown = content.toSorted(latestFirst).slice(0, isExpanded ? undefined : 1);
  const first = content.at(-1);
  return (
    <section className={isExpanded ? 'notification-group is-expanded' : 'notification-group'}>
      {isStack && first && (
        <button
          type="button"
          className="notification-group-title"
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
        >
          <span>
            {wordsOf(first, texts)?.title} ({writeDate(new Date(first.date), texts.language.get())})
          </span>
          <span>
            {isExpanded
              ? t('views.notifications.directive.less')
              : `+${content.length - 1} ${t('views.notifications.directive.more')}`}
          </span>
        </button>
      )}
      <div className={isStack ? 'is-stack' : undefined}>
        {shown.map((notification) => (
          <NotificationItem key={notification._id} notification={notification} isDraggable />
        ))}
      </div>
    </section>
  );
}

const buttonsIn = (element: Element | null) => [...(element?.querySelectorAll('button') ?? [])];

/** Moves the focus to the next notification when one is deleted by keyboard. */
function useNextFocus() {
  const element = useRef<HTMLDivElement>(null);
  const place = useRef(-1);
  useEffect(() => {
    if (place.current < 0 || document.activeElement !== document.body) return;
    const buttons = buttonsIn(element.current);
    (buttons[place.current] ?? buttons.at(-1))?.focus();
  });

  return {
    element,
    onFocus: ({ target }: FocusEvent) => {
      place.current = buttonsIn(element.current).indexOf(target as HTMLButtonElement);
    },
  };
}
