import type { Plugin } from '../../core/plugin.ts';
import { createLateWhiteboard } from './lateWhiteboard.ts';

export default { atStart: [createLateWhiteboard] } satisfies Plugin;
