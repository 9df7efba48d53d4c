import type { Platform } from '../../core/platform.ts';
import type { Plugin } from '../../core/plugin.ts';
import { instructionsApi } from './api.ts';
import { addDemoInstructions } from './demo/demo.ts';
import { createHeirs } from './heirs.ts';

const start = (_: unknown, { service }: Platform) => service(createHeirs);

export default {
  api: [start, instructionsApi],
  demo: { instructions: addDemoInstructions },
} satisfies Plugin;
