import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { CONNECTIONTEST: lazyPart(() => import('./ConnectionTestDialog.tsx')) },
} satisfies Plugin;
