import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { Announcement } from './Announcement.tsx';
import { createAnnouncementService } from './announcementService.ts';

export default {
  dialogs: { ANNOUNCEMENTS: lazyPart(() => import('./AnnouncementDialog.tsx')) },
  places: { abovePages: [Announcement] },
  atStart: [createAnnouncementService],
} satisfies Plugin;
