import type { Plugin } from '../../app/plugin.ts';

export default {
  routes: [],
} satisfies Plugin;
