import type { Plugin } from '../../core/plugin.ts';
import { activeConnections } from './activeConnections.ts';
import { connection } from './api.ts';
import { registration } from './live.ts';
import { serviceMessage } from './serviceMessage.ts';
import { speedTest } from './speedTest.ts';

export default {
  api: [connection, activeConnections, serviceMessage],
  live: [registration, speedTest],
} satisfies Plugin;
