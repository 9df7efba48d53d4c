import type { Plugin } from '../../core/plugin.ts';
import { createServiceMessage } from './serviceMessage.ts';

export default { atStart: [createServiceMessage] } satisfies Plugin;
