import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { CALL_HISTORY: lazyPart(() => import('./CallHistoryDialog.tsx')) },
} satisfies Plugin;
