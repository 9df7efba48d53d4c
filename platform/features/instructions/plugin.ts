import type { Plugin } from '../../core/plugin.ts';
import { instructionsApi } from './api.ts';
import { addDemoInstructions } from './demo/demo.ts';

export default {
  api: [instructionsApi],
  demo: { instructions: addDemoInstructions },
} satisfies Plugin;
