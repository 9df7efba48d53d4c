import type { Plugin } from '../../core/plugin.ts';
import { enableForDemoTeams } from '../account/demo.ts';
import { filesInCalls } from './api.ts';
import { syncMessages } from './live.ts';

export default {
  api: [filesInCalls],
  live: [syncMessages],
  demo: {
    splitView: (records) => enableForDemoTeams(records, 'SPLITVIEW'),
  },
} satisfies Plugin;
