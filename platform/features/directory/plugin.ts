import type { Plugin } from '../../core/plugin.ts';
import { directory } from './api.ts';
import { addDemoDirectory } from './demo.ts';
import { createFederation } from './federation.ts';

export default {
  api: [directory],
  demo: { directory: addDemoDirectory },
  stop: ({ service }) => service(createFederation).stop(),
} satisfies Plugin;
