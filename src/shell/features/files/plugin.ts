import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createDragService } from './dragService.ts';

export default {
  dialogs: { FILE_MANAGER: lazyPart(() => import('./manager/FileManager.tsx')) },
  atStart: [createDragService],
} satisfies Plugin;
