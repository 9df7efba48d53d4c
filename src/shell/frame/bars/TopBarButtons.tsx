import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { Place } from '../../components/Place.tsx';
import { accessible, useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { UserIcon } from './UserIcon.tsx';

import '../../../ui/notices/unreadMark.css';

/** The right side of the top bar, for everybody with a mouse or a screen to touch. */
export function TopBarButtons() {
  const { panels, sound, storage } = useShell();
  const t = useTexts();
  const feature = useAccess();
  const hasUnread = useValue(panels.hasUnread);
  const open = useValue(panels.open);

  const additional = accessible(feature, storage.app.features.navbar.additional_top);
  // The switch for sounds stands in the menu, and when that closes the bell is drawn again.
  const isMuted = sound.isMuted();
  const unreadMark = isMuted ? 'has-unread' : 'has-unread-notifications';
  const menu = t('views.shell.label.menu');
  return (
    <>
      {feature.getFeature('NOTIFICATION_CENTER').isAccessable() && (
        <IconButton
          icon={isMuted ? 'social:notifications_off' : 'social:notifications'}
          label={t(hasUnread ? 'views.shell.label.newNotifications' : 'views.notifications.directive.title')}
          className={hasUnread ? unreadMark : ''}
          aria-haspopup="dialog"
          aria-expanded={open === 'notifications'}
          onClick={() => panels.toggle('notifications')}
        />
      )}
      {additional.map(({ id, i18n, icon }) => (
        <IconButton key={id} icon={icon ?? ''} label={t(i18n ?? '')} onClick={() => feature.open(id)} />
      ))}
      <button
        type="button"
        className="bar-button menu-button"
        title={menu}
        aria-haspopup="dialog"
        aria-expanded={open === 'navigation'}
        onClick={() => panels.toggle('navigation')}
      >
        <span className="menu-button-person">
          <UserIcon showInitials />
          <Place name="atPicture" />
        </span>
        <Icon name="navigation:menu" label={menu} />
      </button>
    </>
  );
}
