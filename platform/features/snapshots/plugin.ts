import type { Plugin } from '../../core/plugin.ts';
import { snapshots } from './api.ts';

export default { api: [snapshots] } satisfies Plugin;
