import { lazy, type ComponentType } from 'react';

import type { DialogProps } from '../services.ts';

const ContentDialog = lazy(() => import('../../information/content/ContentDialog.tsx'));

/** The dialogs that features open, by feature id; each is loaded when it first opens. */
export const featureDialogs: Record<string, ComponentType<DialogProps>> = {
  ACCOUNT_SETTINGS: lazy(() => import('../../account/Profile.tsx')),
  LANGUAGE_SELECTION: lazy(() => import('../../account/LanguageSelection.tsx')),
  ANNOUNCEMENTS: lazy(() => import('../../announcements/AnnouncementDialog.tsx')),
  AVAILABILITY: lazy(() => import('../../availability/AvailabilitySettings.tsx')),
  PERIPHERAL_SETTINGS: lazy(() => import('../../call/SelectMediaDevices.tsx')),
  INFORMATION_CENTER: lazy(() => import('../../information/InformationCenter.tsx')),
  HELP_SYSTEM: lazy(() => import('../../information/content/HelpSystem.tsx')),
  COOKIE: ContentDialog,
  LEGAL_NOTICE: ContentDialog,
  PRIVACY_POLICY: ContentDialog,
  TERMS_OF_USE: ContentDialog,
};
