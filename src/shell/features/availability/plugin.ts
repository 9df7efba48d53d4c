import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Plugin } from '../../core/plugin.ts';
import { createAvailability } from './availability.ts';
import { AvailabilityLink } from './AvailabilityLink.tsx';
import { AvailabilityMark } from './AvailabilityMark.tsx';

export default {
  dialogs: { AVAILABILITY: lazyPart(() => import('./AvailabilitySettings.tsx')) },
  places: {
    atPicture: [AvailabilityMark],
    belowName: [AvailabilityLink],
  },
  atStart: [createAvailability],
} satisfies Plugin;
