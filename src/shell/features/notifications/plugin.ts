import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createNotificationEars } from './notificationEars.ts';
import { NotificationPopUp } from './NotificationPopUp.tsx';

export default {
  places: {
    abovePages: [NotificationPopUp],
    notificationPanel: [lazyPart(() => import('./NotificationCenter.tsx'))],
  },
  atStart: [createNotificationEars],
} satisfies Plugin;
