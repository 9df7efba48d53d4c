import type { Plugin } from '../../core/plugin.ts';
import { createDragService } from './dragService.ts';

export default {
  atStart: [createDragService],
} satisfies Plugin;
