import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

export default {
  dialogs: { AUDIO_OPTIONS: lazyPart(() => import('./AudioOptions.tsx')) },
} satisfies Plugin;
