import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { PERIPHERAL_SETTINGS: lazyPart(() => import('./SelectMediaDevices.tsx')) },
} satisfies Plugin;
