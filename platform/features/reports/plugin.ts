import type { Plugin } from '../../core/plugin.ts';
import { logging } from './api.ts';
import { createClientLog } from './clientLog.ts';
import { liveLogging } from './live.ts';
import { problemReports } from './problemReports.ts';

export default {
  api: [problemReports, logging],
  live: [liveLogging],
  stop: ({ service }) => service(createClientLog).settled(),
} satisfies Plugin;
