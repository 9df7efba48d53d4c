import type { Plugin } from '../../core/plugin.ts';
import { courseApi } from './courseApi.ts';
import { addDemoTrainings } from './demo.ts';
import { progressApi } from './progressApi.ts';
import { protocolApi } from './protocolApi.ts';

export default {
  api: [progressApi, protocolApi, courseApi],
  demo: { trainings: addDemoTrainings },
} satisfies Plugin;
