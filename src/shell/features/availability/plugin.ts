import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createAvailability } from './availability.ts';
import { AvailabilityLink } from './AvailabilityLink.tsx';

export default {
  dialogs: { AVAILABILITY: lazyPart(() => import('./AvailabilitySettings.tsx')) },
  places: {
    atPicture: [lazyPart(() => import('./AvailabilityIndicator.tsx'))],
    belowName: [AvailabilityLink],
  },
  atStart: [createAvailability],
} satisfies Plugin;
