import type { ComponentType } from 'react';

import { lazyPart } from '../../../ui/lazyPart.tsx';

export interface ConsoleView {
  id: string;
  icon: string;
  /** A text key. */
  title: string;
  /** The view is listed only for people who may open this feature. */
  feature?: string;
  /** What it shows: a view of the shell, which loads its own data, or the route of a widgets screen. */
  shows: ComponentType | string;
}

/** Everything that administrators find in the console, in the order of its menu. Each loads when it is chosen. */
export const consoleViews: ConsoleView[] = [
  {
    id: 'users',
    icon: 'social:person',
    title: 'admin.button.userList',
    shows: lazyPart(() => import('./users/Users.tsx')),
  },
  {
    id: 'teams',
    icon: 'social:group',
    title: 'admin.button.teams',
    shows: lazyPart(() => import('./teams/Teams.tsx')),
  },
  {
    id: 'calls',
    icon: 'communication:phone',
    title: 'admin.button.activeCalls',
    shows: lazyPart(() => import('./live/Calls.tsx')),
  },
  {
    id: 'connections',
    icon: 'communication:contacts',
    title: 'admin.button.connectedUser',
    shows: lazyPart(() => import('./live/Connections.tsx')),
  },
  {
    id: 'messages',
    icon: 'communication:message',
    title: 'admin.button.sendServiceMessage',
    shows: lazyPart(() => import('./live/Messages.tsx')),
  },
  {
    id: 'sso',
    icon: 'file:cloud',
    title: 'feature.title.sso',
    feature: 'SSO',
    shows: lazyPart(() => import('../signOnProviders/AdminSso.tsx')),
  },
  {
    id: 'ldap',
    icon: 'file:cloud_done',
    title: 'feature.title.ldap',
    feature: 'LDAP',
    shows: lazyPart(() => import('../directory/AdminLdap.tsx')),
  },
  {
    id: 'reports',
    icon: 'action:report_problem',
    title: 'admin.problemreports.title',
    feature: 'PROBLEM_REPORT',
    shows: lazyPart(() => import('./live/Reports.tsx')),
  },
  {
    id: 'machine-types',
    icon: 'maps:category',
    title: 'feature.title.machine_types',
    feature: 'MACHINE_TYPES',
    shows: lazyPart(() => import('../masterdata/machines/MachineTypesList.tsx')),
  },
  {
    id: 'machines',
    icon: 'maps:local_laundry_service',
    title: 'feature.title.machines',
    feature: 'MACHINES',
    shows: lazyPart(() => import('../masterdata/machines/MachineList.tsx')),
  },
  {
    id: 'machine-custom-fields',
    icon: 'action:label',
    title: 'feature.title.machine_custom_fields',
    feature: 'MACHINE_CUSTOM_FIELDS',
    shows: lazyPart(() => import('../masterdata/fields/CustomFieldsList.tsx')),
  },
  {
    id: 'webhooks',
    icon: 'action:sync_alt',
    title: 'feature.title.webhooks',
    feature: 'WEBHOOKS',
    shows: lazyPart(() => import('../webhooks/EventApi.tsx')),
  },
  {
    id: 'skills',
    icon: 'action:label',
    title: 'feature.title.skills',
    feature: 'SKILLS',
    shows: lazyPart(() => import('../masterdata/skills/Skills.tsx')),
  },
  {
    id: 'content-management',
    icon: 'editor:insert_drive_file',
    title: 'feature.title.content_management',
    feature: 'CONTENT_MANAGEMENT',
    shows: '/contentmanagement',
  },
  {
    id: 'developer',
    icon: 'action:code',
    title: 'admin.developer.title',
    shows: lazyPart(() => import('./developer/Developer.tsx')),
  },
  {
    id: 'monitoring',
    icon: 'content:insights',
    title: 'admin.monitoring.title',
    shows: '/monitoring',
  },
  {
    id: 'usage-analysis',
    icon: 'device:data_usage',
    title: 'feature.title.usage_analysis',
    feature: 'USAGE_ANALYSIS',
    shows: lazyPart(() => import('./usage/UsageAnalysis.tsx')),
  },
  {
    id: 'usage-history',
    icon: 'action:timeline',
    title: 'feature.title.usage_history',
    feature: 'USAGE_ANALYSIS',
    shows: lazyPart(() => import('./usage/UsageHistory.tsx')),
  },
  {
    id: 'announcements',
    icon: 'navigation:campaign',
    title: 'feature.title.announcements',
    feature: 'ANNOUNCEMENTS',
    shows: lazyPart(() => import('../announcements/AnnouncementAdmin.tsx')),
  },
];
