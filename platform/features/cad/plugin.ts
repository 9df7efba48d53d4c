import type { Plugin } from '../../core/plugin.ts';
import { createConversions } from './conversions.ts';
import { addDemoModels } from './demo/demo.ts';
import { library } from './libraryApi.ts';
import { viewer } from './viewerApi.ts';

export default {
  api: [library, viewer],
  demo: { cadModels: addDemoModels },
  stop: ({ service }) => service(createConversions).stop(),
} satisfies Plugin;
