import type { Plugin } from '../../core/plugin.ts';
import { addDemoMachines, addDemoSkills } from './demo.ts';
import { customFields } from './fieldsApi.ts';
import { machines } from './machinesApi.ts';
import { skills } from './skillsApi.ts';

export default {
  api: [skills, customFields, machines],
  demo: { skills: addDemoSkills, machines: addDemoMachines },
} satisfies Plugin;
