import type { Plugin } from '../../core/plugin.ts';
import { addDemoSkills } from './demo.ts';
import { skills } from './skillsApi.ts';

export default {
  api: [skills],
  demo: { skills: addDemoSkills },
} satisfies Plugin;
