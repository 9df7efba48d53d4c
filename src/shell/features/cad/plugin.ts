import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createCadViewer } from './call/cadViewer.ts';

export default {
  dialogs: {
    CAD_MANAGER: lazyPart(() => import('./library/CadManager.tsx')),
    CAD_VIEWER: lazyPart(() => import('./screen/EmptyViewer.tsx')),
  },
  atStart: [createCadViewer],
} satisfies Plugin;
