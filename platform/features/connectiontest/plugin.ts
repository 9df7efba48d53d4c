import type { Plugin } from '../../core/plugin.ts';
import { connectionTest } from './api.ts';
import { createIceServers } from './iceServers.ts';

export default {
  api: [connectionTest],
  stop: ({ service }) => service(createIceServers).stop(),
} satisfies Plugin;
