import { useState, type CSSProperties } from 'react';

import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { fileAddress } from '../../../ui/files/mediaFile.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useRetry } from '../../../ui/notices/useRetry.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { categoryOf, wordsOf } from './categories.ts';
import { createNotificationService } from './notificationService.ts';
import { isUnread } from './rules.ts';
import { useSwipe } from './useSwipe.ts';

import '../../components/pressArea.css';
import './notifications.css';

interface NotificationItemProps {
  notification: NotificationRecord;
  /** An entry of the notification centre; the pop-up closes when it's pressed. */
  isDraggable?: boolean;
}

export function NotificationItem({ notification, isDraggable = false }: NotificationItemProps) {
  const { platform, texts } = useShell();
  const notificationService = useService(createNotificationService);
  const t = useTexts();
  const [isExpanded, setExpanded] = useState(false);
  // Glasses run the same app, but nobody touches them.
  const isTouched = platform.isPhoneApp && !platform.vuzix;
  const isSwiped = isDraggable && isTouched;
  const swipe = useSwipe(isSwiped);

  const { title = '', description = '', direction } = wordsOf(notification, texts) ?? {};
  const action = notificationService.getAction(notification);
  const canExpand = isDraggable && !isTouched;
  const deleteButton = (
    <IconButton
      icon="navigation:close"
      label={t('general.button.delete')}
      className="notification-delete"
      onClick={() => void notificationService.removeNotification(notification)}
    />
  );

  const toggleOrClose = () => {
    void notificationService.markAsRead(notification);
    if (canExpand) setExpanded(!isExpanded);
    else if (!isDraggable) notificationService.popUp.fadeOut();
  };

  const classes = [
    'notification',
    isExpanded && 'is-expanded',
    !isUnread(notification) && 'is-read',
    swipe.isRevealed && 'is-actions-visible',
  ];
  return (
    <article className={classes.filter(Boolean).join(' ')}>
      <div
        ref={swipe.element}
        className="notification-content"
        style={{ translate: -swipe.offset }}
        {...swipe.handlers}
      >
        <Picture notification={notification} />
        <button
          type="button"
          className="notification-words press-area"
          title={`${title}\n${description}`}
          aria-expanded={canExpand ? isExpanded : undefined}
          onClick={toggleOrClose}
        >
          <span className="notification-title">{title}</span>{' '}
          {isUnread(notification) && (
            <span className="visually-hidden">{t('views.notifications.label.unread')}</span>
          )}
          <span className="notification-description" dir={direction}>
            {description}
          </span>
        </button>
        {categoryOf(notification)?.action && (
          <div className="notification-actions">
            <time dateTime={notification.date}>{timeOf(notification.date)}</time>
            <div>
              {action && (
                <button
                  type="button"
                  className="bar-button"
                  disabled={notification.is_disabled}
                  onClick={() => void notificationService.performAction(notification)}
                  vuzix-focus="true"
                >
                  {t(action)}
                </button>
              )}
              {!isTouched && deleteButton}
            </div>
          </div>
        )}
      </div>
      {isSwiped && deleteButton}
    </article>
  );
}

const PLACEHOLDER = 'assets/images/image_placeholder.png';

/** The shared file's own picture where there is one, else the sign of the category. */
function Picture({ notification }: { notification: NotificationRecord }) {
  const { storage } = useShell();
  const [isMissing, setMissing] = useState(false);
  useRetry(isMissing ? () => setMissing(false) : undefined);
  const { icon = '', color } = categoryOf(notification) ?? {};
  const thumbnail = notification.category === 'file' && notification.metadata.file?.metadata?.thumbnail;
  if (thumbnail) {
    const address = isMissing ? PLACEHOLDER : fileAddress(storage.data.credentials.hostname, thumbnail);
    return <img className="notification-icon" src={address} alt="" onError={() => setMissing(true)} />;
  }
  return (
    <span className="notification-icon" style={color ? ({ '--mark': color } as CSSProperties) : undefined}>
      <Icon name={icon} />
    </span>
  );
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

function timeOf(text: string): string {
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) return '';
  const day = [date.getDate(), date.getMonth() + 1, date.getFullYear() % 100].map(twoDigits).join('.');
  return `${day} - ${date.getHours()}:${twoDigits(date.getMinutes())}:${twoDigits(date.getSeconds())}`;
}
