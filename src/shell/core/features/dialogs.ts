import { lazy, type ComponentType } from 'react';

import type { DialogProps } from '../services.ts';

/** The dialogs that features open, by feature id; each is loaded when it first opens. */
export const featureDialogs: Record<string, ComponentType<DialogProps>> = {
  PERIPHERAL_SETTINGS: lazy(() => import('../../call/SelectMediaDevices.tsx')),
};
