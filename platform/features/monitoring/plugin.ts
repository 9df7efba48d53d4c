/*
 * Joins the monitoring routes and the step that adds demo calls.
 */
import type { Plugin } from '../../core/plugin.ts';
import { monitoring } from './api.ts';
import { addColleaguesCalls } from './demo.ts';

export default {
  api: [monitoring],
  demo: { colleaguesCalls: addColleaguesCalls },
} satisfies Plugin;
