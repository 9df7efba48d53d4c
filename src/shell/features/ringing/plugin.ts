import type { Plugin } from '../../core/plugin.ts';
import { followRinging } from './followRinging.ts';

export default { atStart: [followRinging] } satisfies Plugin;
