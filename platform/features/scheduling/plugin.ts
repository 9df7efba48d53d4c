import type { Plugin } from '../../core/plugin.ts';
import { scheduling } from './api.ts';
import { lobby } from './live.ts';

export default {
  api: [scheduling],
  live: [lobby],
} satisfies Plugin;
