import type { Plugin } from '../../core/plugin.ts';
import { watchAppBase } from './appBase.ts';

export default { atStart: [watchAppBase] } satisfies Plugin;
