import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { writeDotted } from '../../../shared/dates.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { isActive } from './rules.ts';

import '../../components/pressArea.css';

interface AnnouncementEntryProps {
  announcement: AnnouncementRecord;
  /** Undefined while nothing is being selected. */
  isSelected?: boolean;
  onPress(): void;
  onDeactivate(): void;
  onDelete(): void;
}

/** One announcement, when it shows and to whom. */
export function AnnouncementEntry(props: AnnouncementEntryProps) {
  const { announcement, isSelected, onPress, onDeactivate, onDelete } = props;
  const { title, text, start, end, platforms, roles } = announcement;
  const t = useTexts();
  const label = (name: string) => t(`admin.announcement.label.${name}`);

  const active = isActive(announcement);
  const isSelecting = isSelected !== undefined;
  const platformNames = platforms?.map((name) => label(`platform.${name}`)).join(', ');
  const roleNames = roles?.map((name) => label(`role.${name}`)).join(', ');
  const facts = [
    start && `${label('start')} ${writeDotted(new Date(start))}`,
    `${label('end')} ${end ? writeDotted(new Date(end)) : label('end.notSet')}`,
    platformNames ? `${label('visibleForPlatforms')} ${platformNames}` : label('visibleForAllPlatforms'),
    roleNames ? `${label('visibleToRoles')} ${roleNames}` : label('visibleToAllUsers'),
  ].filter(Boolean);
  return (
    <li className={active ? 'announcement-admin-entry is-active' : 'announcement-admin-entry'}>
      {isSelecting && <Icon name={isSelected ? 'check_circle' : 'radio_button_unchecked'} />}
      <button
        type="button"
        className="press-area"
        role={isSelecting ? 'checkbox' : undefined}
        aria-checked={isSelecting ? isSelected : undefined}
        onClick={onPress}
      >
        <span className="announcement-admin-title">
          <strong>{title}</strong>
          {active && <span className="announcement-active">{label('isActive')}</span>}
        </span>
        <span className="announcement-admin-text">{text}</span>
        <small title={facts.join('\n')}>{facts.join(' · ')}</small>
      </button>
      {!isSelecting && active && (
        <button type="button" className="bar-button" onClick={onDeactivate}>
          {t('admin.announcement.button.deactivate')}
        </button>
      )}
      {!isSelecting && (
        <IconButton
          icon="action:delete"
          label={`${t('general.button.delete')}: ${title}`}
          onClick={onDelete}
        />
      )}
    </li>
  );
}
