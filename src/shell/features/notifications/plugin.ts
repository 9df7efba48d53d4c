import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createLateNotifications } from './lateNotifications.ts';
import { NotificationPopUp } from './NotificationPopUp.tsx';

export default {
  places: {
    abovePages: [NotificationPopUp],
    notificationPanel: [lazyPart(() => import('./NotificationCenter.tsx'))],
  },
  atStart: [createLateNotifications],
} satisfies Plugin;
