import type { Platform } from '../../core/platform.ts';
import type { Plugin } from '../../core/plugin.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { callHistory } from './api.ts';
import { createCallRecords } from './callRecords.ts';
import { addDemoCalls } from './demo/demo.ts';
import { callExports } from './exports.ts';
import { createKeeper } from './keeper.ts';

function start(_: unknown, { service }: Platform) {
  service(createKeeper);
  service(createFileAccess).openCallsTo(service(createCallRecords).sees);
}

export default {
  api: [start, callExports, callHistory],
  demo: { pastCalls: addDemoCalls },
  stop: ({ service }) => service(createKeeper).stop(),
} satisfies Plugin;
