/*
 * Ties the ids of features to the components of their dialogs, so that whoever opens a dialog
 * needs no more than the id. The dialogs come in through dynamic imports, so loading this map
 * doesn't load their code.
 */
import { type ComponentType } from 'react';

import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { DialogProps } from '../overlays/dialogs.ts';

/**
 * One component under four ids, from COOKIE to TERMS_OF_USE. The map alone doesn't tell it which
 * of them was opened.
 */
const ContentDialog = lazyPart(() => import('../../features/information/content/ContentDialog.tsx'));

/** The dialogs that features open, by feature id; each is loaded when it first opens. */
export const featureDialogs: Record<string, ComponentType<DialogProps>> = {
  ACCOUNT_SETTINGS: lazyPart(() => import('../../features/account/Profile.tsx')),
  LANGUAGE_SELECTION: lazyPart(() => import('../../features/account/LanguageSelection.tsx')),
  ANNOUNCEMENTS: lazyPart(() => import('../../features/announcements/AnnouncementDialog.tsx')),
  AVAILABILITY: lazyPart(() => import('../../features/availability/AvailabilitySettings.tsx')),
  PERIPHERAL_SETTINGS: lazyPart(() => import('../../features/devices/SelectMediaDevices.tsx')),
  INFORMATION_CENTER: lazyPart(() => import('../../features/information/InformationCenter.tsx')),
  HELP_SYSTEM: lazyPart(() => import('../../features/information/content/HelpSystem.tsx')),
  COOKIE: ContentDialog,
  LEGAL_NOTICE: ContentDialog,
  PRIVACY_POLICY: ContentDialog,
  TERMS_OF_USE: ContentDialog,
};
