import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { RESOLUTION_TEST: lazyPart(() => import('./ResolutionTest.tsx')) },
} satisfies Plugin;
