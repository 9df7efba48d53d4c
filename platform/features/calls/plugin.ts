import type { Plugin } from '../../core/plugin.ts';
import { calls } from './api.ts';
import { claims } from './claims.ts';
import { createConferences } from './conference/conferences.ts';
import { conference } from './conferenceLive.ts';
import { createInviter } from './inviter.ts';
import { joinRequests } from './joinRequests.ts';
import { callControl } from './live.ts';
import { callMessages } from './messages.ts';
import { answering } from './ringing/answering.ts';
import { createInvitations } from './ringing/invitations.ts';
import { inviting } from './ringing/inviting.ts';

export default {
  api: [calls],
  live: [callControl, callMessages, claims, inviting, answering, joinRequests, conference],
  stop({ service }) {
    service(createInviter).stop();
    service(createInvitations).stop();
    service(createConferences).close();
  },
} satisfies Plugin;
