import { useEffect, useReducer } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { StatusMark } from '../../components/StatusMark.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService } from '../../core/useShell.ts';
import { createAvailability } from './availability.ts';

import './availabilityIndicator.css';

const MINUTE = 60_000;

const looks = { away: 'is-away', offline: 'is-not-working', online: '' };

/** Marks the person's picture when others see them as away, outside working hours, or forwarding calls. */
export default function AvailabilityIndicator() {
  const availability = useService(createAvailability);
  const t = useTexts();

  // Absences and working hours begin and end by the clock.
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(drawAgain, MINUTE);
    return () => clearInterval(timer);
  }, []);

  const status = availability.isAway() ? 'away' : availability.exceededWorkingHours() ? 'offline' : 'online';
  return (
    <span className={`availability-indicator ${looks[status]}`}>
      <StatusMark status={status} />
      {availability.isForwardingCalls() && (
        <Icon
          name="notification:phone_forwarded"
          size={14}
          label={t('views.profile.availability.isForwardingCalls')}
        />
      )}
    </span>
  );
}
