import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useAccess } from '../../components/useAccess.ts';

const AvailabilityIndicator = lazyPart(() => import('./AvailabilityIndicator.tsx'));

/** Only those who have an availability load its mark. */
export function AvailabilityMark() {
  return useAccess().getFeature('AVAILABILITY').isAccessable() && <AvailabilityIndicator />;
}
