import type { Plugin } from '../../core/plugin.ts';
import { files } from './api.ts';
import { addDemoFiles } from './demo.ts';

export default {
  api: [files],
  demo: { files: addDemoFiles },
} satisfies Plugin;
