import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { CAD_MANAGER: lazyPart(() => import('./library/CadManager.tsx')) },
} satisfies Plugin;
