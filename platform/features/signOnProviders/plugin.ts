import type { Plugin } from '../../core/plugin.ts';
import { signOnProviders } from './api.ts';
import { addDemoProviders } from './demo.ts';
import { signInPage } from './signInPage.ts';

export default {
  api: [signOnProviders, signInPage],
  demo: { signOnProviders: addDemoProviders },
} satisfies Plugin;
