import type { Plugin } from '../../core/plugin.ts';
import { files } from './api.ts';

export default {
  api: [files],
} satisfies Plugin;
