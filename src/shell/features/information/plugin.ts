import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';

const ContentDialog = lazyPart(() => import('./content/ContentDialog.tsx'));

export default {
  dialogs: {
    INFORMATION_CENTER: lazyPart(() => import('./InformationCenter.tsx')),
    HELP_SYSTEM: lazyPart(() => import('./content/HelpSystem.tsx')),
    COOKIE: ContentDialog,
    LEGAL_NOTICE: ContentDialog,
    PRIVACY_INFORMATION: lazyPart(() => import('./content/PrivacyInformation.tsx')),
    PRIVACY_POLICY: ContentDialog,
    TERMS_OF_USE: ContentDialog,
  },
} satisfies Plugin;
