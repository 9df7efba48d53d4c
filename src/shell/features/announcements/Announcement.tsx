import { useValue } from '../../../ui/hooks/useValue.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useService } from '../../core/useShell.ts';
import { createAnnouncementService } from './announcementService.ts';

const AnnouncementBar = lazyPart(() => import('./AnnouncementBar.tsx'));

/** The bar above every page, while there is something to announce. */
export function Announcement() {
  const announcements = useValue(useService(createAnnouncementService).shown);
  return announcements.length > 0 && <AnnouncementBar announcements={announcements} />;
}
