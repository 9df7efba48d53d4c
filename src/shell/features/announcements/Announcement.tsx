import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useValue } from '../../../ui/useValue.ts';
import { useShell } from '../../core/useShell.ts';

const AnnouncementBar = lazyPart(() => import('./AnnouncementBar.tsx'));

/** The bar above every page, while there is something to announce. */
export function Announcement() {
  const announcements = useValue(useShell().announcementService.shown);
  return announcements.length > 0 && <AnnouncementBar announcements={announcements} />;
}
