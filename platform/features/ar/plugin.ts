/*
 * Registers the AR configuration, rooms and native views, and the demo step for AR.
 */
import type { Plugin } from '../../core/plugin.ts';
import { enableForDemoTeams } from '../account/demo.ts';
import { arConfig } from './api.ts';
import { arRooms } from './rooms.ts';
import { arViews } from './views.ts';

export default {
  api: [arConfig],
  live: [arRooms, arViews],
  demo: {
    // Turns on `AR_MODE` for the demo teams through the helper of the account feature.
    arMode: (records) => enableForDemoTeams(records, 'AR_MODE'),
  },
} satisfies Plugin;
