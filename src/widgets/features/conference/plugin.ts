import type { Plugin } from '../../app/plugin.ts';
import { followLine } from './bridge/line.ts';
import { hearServer } from './bridge/serverActions.ts';
import { hearShell } from './bridge/shellRequests.ts';
import { createConference } from './conference.ts';
import { conferenceScreen } from './conferenceScreen.ts';
import { agreementSlice, followAgreement } from './recording/agreement.ts';

export default {
  // Nothing may outshine its picture.
  routes: [{ path: '/conference', screen: conferenceScreen, signedOut: true, alwaysDark: true }],
  atStart: [createConference, hearShell, hearServer, followLine, followAgreement],
  slices: [agreementSlice],
} satisfies Plugin;
