import type { Plugin } from '../../core/plugin.ts';
import { connection } from './api.ts';
import { registration } from './live.ts';
import { speedTest } from './speedTest.ts';

export default {
  api: [connection],
  live: [registration, speedTest],
} satisfies Plugin;
