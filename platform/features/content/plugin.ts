import type { Plugin } from '../../core/plugin.ts';
import { contentManagement } from './api.ts';
import { addDemoTexts, enableHelp } from './demo.ts';

export default {
  api: [contentManagement],
  demo: { texts: addDemoTexts, helpSystem: enableHelp },
} satisfies Plugin;
