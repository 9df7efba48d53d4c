import type { Plugin } from '../../core/plugin.ts';
import { training } from './api.ts';

export default {
  api: [training],
} satisfies Plugin;
