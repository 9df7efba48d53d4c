import type { Plugin } from '../../core/plugin.ts';
import { createBoardEar } from './boardEar.ts';

export default { atStart: [createBoardEar] } satisfies Plugin;
