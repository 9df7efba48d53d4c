/*
 * A lookup table from a feature's id to the component that shows it, so whoever opens a feature
 * needs just the id. All entries take the same `DialogProps`, which lets them be exchanged freely.
 */
import { type ComponentType } from 'react';

import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { DialogProps } from '../services.ts';

/**
 * Made once and shared by four ids. A `lazyPart` call for each id would give React four different
 * component types.
 */
const ContentDialog = lazyPart(() => import('../../information/content/ContentDialog.tsx'));

/** The dialogs that features open, by feature id; each is loaded when it first opens. */
export const featureDialogs: Record<string, ComponentType<DialogProps>> = {
  ACCOUNT_SETTINGS: lazyPart(() => import('../../account/Profile.tsx')),
  LANGUAGE_SELECTION: lazyPart(() => import('../../account/LanguageSelection.tsx')),
  ANNOUNCEMENTS: lazyPart(() => import('../../announcements/AnnouncementDialog.tsx')),
  AVAILABILITY: lazyPart(() => import('../../availability/AvailabilitySettings.tsx')),
  PERIPHERAL_SETTINGS: lazyPart(() => import('../../call/SelectMediaDevices.tsx')),
  INFORMATION_CENTER: lazyPart(() => import('../../information/InformationCenter.tsx')),
  HELP_SYSTEM: lazyPart(() => import('../../information/content/HelpSystem.tsx')),
  COOKIE: ContentDialog,
  LEGAL_NOTICE: ContentDialog,
  PRIVACY_POLICY: ContentDialog,
  TERMS_OF_USE: ContentDialog,
};
