import type { Plugin } from '../../core/plugin.ts';
import { calls } from './api.ts';
import { claims } from './claims.ts';
import { createConferences } from './conference/conferences.ts';
import { conference } from './conferenceLive.ts';
import { callControl } from './live.ts';
import { callMessages } from './messages.ts';

export default {
  api: [calls],
  live: [callControl, callMessages, claims, conference],
  stop: ({ service }) => service(createConferences).close(),
} satisfies Plugin;
