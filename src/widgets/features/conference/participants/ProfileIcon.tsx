import { useEffect, useState } from 'react';

import type { Participant } from '../../../../protocol/conference.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { getInitials } from '../../../app/utilities.ts';
import { memberName } from '../memberName.ts';
import { isAudioConnected, isVideoConnected } from '../members.ts';
import { roleBadge } from './roles.ts';

import './profileIcon.css';

/** In ms. A shorter loss of the line, as at every change of sender, isn't shown. */
const DROP_TIME = 1500;

function useSteadyConnection(isConnected: boolean): boolean {
  const [wasConnected, setWasConnected] = useState(isConnected);
  if (isConnected && !wasConnected) setWasConnected(true);
  useEffect(() => {
    if (isConnected || !wasConnected) return;
    const timer = setTimeout(() => setWasConnected(false), DROP_TIME);
    return () => clearTimeout(timer);
  }, [isConnected, wasConnected]);
  return wasConnected;
}

interface ProfileIconProps {
  /** The member. When the sender of a message has left, little more than their name is known. */
  user: Partial<Participant> & { color?: string };
  callType?: string;
  displayConnection?: boolean;
  hideDecorator?: boolean;
  className?: string;
  onClick?(): void;
  /** Whether the menu or dialog that a press opens is open. */
  isExpanded?: boolean;
}

export function ProfileIcon(props: ProfileIconProps) {
  const { user, callType, displayConnection, hideDecorator, className = '', onClick, isExpanded } = props;
  const t = useTexts();
  const isConnected = useSteadyConnection(isAudioConnected(user.live) && isVideoConnected(user.live));
  const trouble = displayConnection && (user.isTimedOut ? 'timer_off' : !isConnected && 'wifi_off');
  const badge = hideDecorator ? undefined : roleBadge(user, callType);
  const initials = Array.from(getInitials(memberName(t, user.name)))
    .slice(0, 3)
    .join('');
  const label = `${t('conference.participants.profile-icon')}: ${memberName(t, user.name)}`;

  return (
    <figure
      className={`profile-icon ${className}`}
      style={{ borderColor: user.live?.metadata.color || user.color || undefined }}
      aria-label={onClick ? undefined : label}
    >
      {trouble ? (
        <Icon name={trouble} size={20} className="initials" />
      ) : (
        <span className={`initials ${badge === 'M' ? 'has-decorator' : ''}`}>{initials}</span>
      )}
      {badge && <span className={`profile-icon-role ${badge === 'R' ? 'is-referent' : ''}`}>{badge}</span>}
      {onClick && (
        <button
          type="button"
          aria-label={label}
          aria-expanded={isExpanded}
          onClick={onClick}
          vuzix-focus="true"
        />
      )}
    </figure>
  );
}
