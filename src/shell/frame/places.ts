import { type ComponentType } from 'react';

import { lazyPart } from '../../ui/lazyPart.tsx';
import { Announcement } from '../features/announcements/Announcement.tsx';
import { NotificationPopUp } from '../features/notifications/NotificationPopUp.tsx';

/** What other folders put into the frame. `lazy` keeps them off the first page. */
export const places: {
  /** Fills the panel that the bell opens; in the page only while that is open. */
  NotificationCenter: ComponentType<{ onClose(): void }>;
  /** The mark at the person's picture, in the top bar and in the menu. */
  AvailabilityIndicator: ComponentType;
  /** Stand above every page, in a call too, and show themselves when they have something to say. */
  abovePages: ComponentType[];
} = {
  NotificationCenter: lazyPart(() => import('../features/notifications/NotificationCenter.tsx')),
  AvailabilityIndicator: lazyPart(() => import('../features/availability/AvailabilityIndicator.tsx')),
  abovePages: [Announcement, NotificationPopUp],
};
