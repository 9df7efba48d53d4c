import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { REMOTE_SETTINGS: lazyPart(() => import('./RemoteSettings.tsx')) },
} satisfies Plugin;
