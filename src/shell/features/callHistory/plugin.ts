import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { watchUnsavedNotes } from './unsavedNotes.ts';

export default {
  dialogs: { CALL_HISTORY: lazyPart(() => import('./CallHistoryDialog.tsx')) },
  atStart: [watchUnsavedNotes],
} satisfies Plugin;
