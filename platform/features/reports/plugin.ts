import type { Plugin } from '../../core/plugin.ts';
import { logging } from './api.ts';
import { createClientLog } from './clientLog.ts';
import { addDemoReport } from './demo.ts';
import { liveLogging } from './live.ts';
import { problemReports } from './problemReports.ts';

export default {
  api: [problemReports, logging],
  live: [liveLogging],
  demo: { problemReport: addDemoReport },
  stop: ({ service }) => service(createClientLog).settled(),
} satisfies Plugin;
