/*
 * Registers the announcement routes and the demo content with the platform.
 */
import type { Plugin } from '../../core/plugin.ts';
import { announcements } from './api.ts';
import { addDemoAnnouncements } from './demo.ts';

export default {
  api: [announcements],
  demo: { announcements: addDemoAnnouncements },
} satisfies Plugin;
