import type { Plugin } from '../../app/plugin.ts';
import { createConference } from './conference.ts';
import { conferenceScreen } from './conferenceScreen.ts';

export default {
  // Nothing may outshine its picture.
  routes: [{ path: '/conference', screen: conferenceScreen, signedOut: true, alwaysDark: true }],
  atStart: [createConference],
} satisfies Plugin;
