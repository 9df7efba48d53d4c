import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { CONNECTION_SETTINGS: lazyPart(() => import('./ConnectionSettings.tsx')) },
} satisfies Plugin;
