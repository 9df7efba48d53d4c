import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { NotificationPopUp } from './NotificationPopUp.tsx';
import { createNotificationService } from './notificationService.ts';

export default {
  places: {
    abovePages: [NotificationPopUp],
    notificationPanel: [lazyPart(() => import('./NotificationCenter.tsx'))],
  },
  atStart: [createNotificationService],
} satisfies Plugin;
