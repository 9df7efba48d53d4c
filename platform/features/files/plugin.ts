import type { Plugin } from '../../core/plugin.ts';
import { files } from './api.ts';
import { addDemoFiles } from './demo.ts';
import { linkThumbnails } from './fileStore.ts';

export default {
  api: [files],
  demo: { thumbnails: linkThumbnails, files: addDemoFiles },
} satisfies Plugin;
