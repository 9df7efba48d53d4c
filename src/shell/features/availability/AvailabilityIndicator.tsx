import { isForwardingCalls, takesCalls } from '../../../shared/rules/availability.ts';
import { useNow } from '../../../ui/hooks/useNow.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { reachOf } from '../../components/reach.ts';
import { StatusMark } from '../../components/StatusMark.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './availabilityIndicator.css';

/** Marks the person's picture when others see them as away, outside working hours, or forwarding calls. */
export default function AvailabilityIndicator() {
  const { availability, role } = useValue(useShell().auth.user);
  const t = useTexts();
  useNow();

  const { isAway, isPresent, status } = reachOf({
    availability,
    onlineStatus: { online: takesCalls(role) },
  });
  const look = isAway ? 'is-away' : isPresent ? '' : 'is-not-working';
  return (
    <span className={`availability-indicator ${look}`}>
      <StatusMark status={status} />
      {isForwardingCalls(availability) && (
        <Icon
          name="notification:phone_forwarded"
          size={14}
          label={t('views.profile.availability.isForwardingCalls')}
        />
      )}
    </span>
  );
}
