import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createPointer } from './pointer/pointerService.ts';
import { shareProductFiles } from './viewers/shareFile.ts';
import { createPdfviewerService, createVideoSessionPlayerService } from './viewers/syncService.ts';

export default {
  places: { lastLine: [lazyPart(() => import('./CallBelowTool.tsx'))] },
  atStart: [createPdfviewerService, createVideoSessionPlayerService, createPointer, shareProductFiles],
} satisfies Plugin;
