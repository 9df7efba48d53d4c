/*
 * Joins the notification routes, the live message that dismisses them and the demo notifications.
 */
import type { Plugin } from '../../core/plugin.ts';
import { notifications } from './api.ts';
import { addDemoNotifications } from './demo.ts';
import { dismissing } from './live.ts';

export default {
  api: [notifications],
  live: [dismissing],
  demo: { notifications: addDemoNotifications },
} satisfies Plugin;
