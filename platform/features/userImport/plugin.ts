import type { Plugin } from '../../core/plugin.ts';
import { userImport } from './api.ts';

export default { api: [userImport] } satisfies Plugin;
