import type { Plugin } from '../../core/plugin.ts';
import { createWhiteboard } from './whiteboard.ts';

export default { atStart: [createWhiteboard] } satisfies Plugin;
