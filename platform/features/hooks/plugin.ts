import type { Platform } from '../../core/platform.ts';
import type { Plugin } from '../../core/plugin.ts';
import { hooks } from './api.ts';
import { addDemoHook } from './demo.ts';
import { createHooks } from './hooks.ts';

const start = (_: unknown, { service }: Platform) => void service(createHooks);

export default {
  api: [start, hooks],
  demo: { webhook: addDemoHook },
  stop: ({ service }) => service(createHooks).stop(),
} satisfies Plugin;
