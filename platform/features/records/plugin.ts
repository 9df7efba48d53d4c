import type { Plugin } from '../../core/plugin.ts';
import { createKeeper } from './keeper.ts';

export default {
  live: [(_, { service }) => void service(createKeeper)],
  stop: ({ service }) => service(createKeeper).stop(),
} satisfies Plugin;
