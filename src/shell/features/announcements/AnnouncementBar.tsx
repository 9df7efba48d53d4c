import { useRef, useState } from 'react';

import type { AnnouncementRecord } from '../../../protocol/announcements.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { createAnnouncementService } from './announcementService.ts';
import { useStrip } from './useStrip.ts';

import './announcements.css';

/** Small until somebody opens it; then it shows all announcements side by side. */
export default function AnnouncementBar({ announcements }: { announcements: readonly AnnouncementRecord[] }) {
  const { auth, feature, panels, platform, router } = useShell();
  const announcementService = useService(createAnnouncementService);
  const t = useTexts();
  const isGuest = useValue(auth.user).role === undefined;
  const isCovered = useValue(panels.open) !== null;
  const isInCall = useValue(router.current)?.name === 'conference';
  const [isExpanded, setExpanded] = useState(false);
  const { element, canGo, measure, scroll } = useStrip(isExpanded && announcements);

  const toggle = useRef<HTMLButtonElement>(null);

  const open = (target: AnnouncementRecord) => {
    // The entry goes as the bar folds; the dialog gives the focus back to what stays.
    toggle.current?.focus();
    setExpanded(false);
    void announcementService.openDialog(announcements, target);
  };

  const name = t('feature.title.announcements');
  const hint = t('announcement.label.showHide');
  const classes = [
    'announcement',
    isExpanded && 'is-visible',
    isGuest && 'is-guest',
    platform.vuzix && 'is-on-glasses',
    isInCall && 'is-in-call',
  ];
  return (
    <section className={classes.filter(Boolean).join(' ')} aria-label={name} inert={isCovered}>
      <button
        ref={toggle}
        type="button"
        className={platform.hmt1 ? 'icon-button has-words' : 'icon-button'}
        title={`${name}: ${hint}`}
        aria-expanded={isExpanded}
        onClick={() => setExpanded(!isExpanded)}
        vuzix-focus="true"
      >
        <Icon name={feature.getFeature('ANNOUNCEMENTS').icon ?? 'navigation:campaign'} />
        {platform.hmt1 ? name : <span className="visually-hidden">{`${name}: ${hint}`}</span>}
        {!isExpanded && <span className="badge">{announcements.length}</span>}
      </button>
      {isExpanded && canGo.back && (
        <IconButton
          icon="image:navigate_before"
          label={t('general.button.back')}
          onClick={() => scroll(-1)}
        />
      )}
      <div
        ref={element}
        id="announcement-directive-content"
        className={canGo.back || canGo.on ? 'has-overflow-content' : undefined}
        onScroll={measure}
      >
        {announcements.slice(0, isExpanded ? undefined : 1).map((announcement, index) => (
          <button
            key={announcement._id}
            type="button"
            className="announcement-entry"
            onClick={() => open(announcement)}
            vuzix-focus="true"
          >
            {announcements.length > 1 && `(${index + 1}/${announcements.length}) `}
            <strong>{announcement.title}</strong>
            {isExpanded && <span>{announcement.text}</span>}
          </button>
        ))}
      </div>
      {isExpanded && canGo.on && (
        <IconButton icon="image:navigate_next" label={t('general.button.next')} onClick={() => scroll(1)} />
      )}
      {isExpanded && (
        <IconButton
          icon="navigation:close"
          label={t('general.button.close')}
          onClick={announcementService.destroy}
        />
      )}
    </section>
  );
}
