import type { ComponentType } from 'react';

import { lazyPart } from '../../../ui/lazyPart.tsx';

export interface ConsoleView {
  id: string;
  icon: string;
  /** A text key. */
  title: string;
  /** Listed only for who may open this feature. */
  feature?: string;
  /** What it shows: a view of the shell, which loads its own data, or the route of a widgets screen. */
  shows: ComponentType | string;
}

/** Everything that administrators find in the console, in the order of its menu. Each loads when it is chosen. */
export const consoleViews: ConsoleView[] = [
  {
    id: 'teams',
    icon: 'social:group',
    title: 'admin.button.teams',
    shows: lazyPart(() => import('./teams/Teams.tsx')),
  },
  {
    id: 'content-management',
    icon: 'editor:insert_drive_file',
    title: 'feature.title.content_management',
    feature: 'CONTENT_MANAGEMENT',
    shows: '/contentmanagement',
  },
  {
    id: 'monitoring',
    icon: 'content:insights',
    title: 'admin.monitoring.title',
    shows: '/monitoring',
  },
  {
    id: 'announcements',
    icon: 'navigation:campaign',
    title: 'feature.title.announcements',
    feature: 'ANNOUNCEMENTS',
    shows: lazyPart(() => import('../announcements/AnnouncementAdmin.tsx')),
  },
];
