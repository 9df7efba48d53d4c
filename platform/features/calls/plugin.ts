import type { Plugin } from '../../core/plugin.ts';
import { calls } from './api.ts';
import { createConferences } from './conference/conferences.ts';
import { conference } from './conferenceLive.ts';
import { callControl } from './live.ts';

export default {
  api: [calls],
  live: [callControl, conference],
  stop: ({ service }) => service(createConferences).close(),
} satisfies Plugin;
