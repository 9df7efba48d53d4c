import Collapse from '@mui/material/Collapse';
import { useState, type ReactNode } from 'react';

import type { Participant } from '../../../../protocol/conference.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { memberName } from '../memberName.ts';
import { ProfileIcon } from './ProfileIcon.tsx';
import { isModerator, isReferent, roleText } from './roles.ts';

import './participantTile.css';

interface ParticipantTileProps {
  user: Participant;
  callType?: string;
  actions: ReactNode;
  /** Shows the member's e-mail address or service number. */
  showDetails?: boolean;
  /** A short text on what has just happened to the member. */
  news?: string;
  isMe?: boolean;
  hideDecorator?: boolean;
  className?: string;
}

function kindOf(user: Participant): string {
  if (isReferent(user)) return 'is-referent';
  return isModerator(user) ? 'is-moderator' : '';
}

export function ParticipantTile(props: ParticipantTileProps) {
  const { user, callType, actions, showDetails, news, isMe, hideDecorator, className = '' } = props;
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  const [hasEntered, setEntered] = useState(false);
  const name = memberName(t, user.name);

  return (
    <div className={`${className} generic-participant-tile-wrapper ${kindOf(user)} ${isMe ? 'is-me' : ''}`}>
      <div className="generic-participant-tile">
        <ProfileIcon
          user={user}
          callType={callType}
          displayConnection
          hideDecorator={hideDecorator}
          className={user.live.video.send ? 'active-profile-icon' : ''}
          isExpanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        />
        <div className="user-info">
          <p className="name">{name}</p>
          {showDetails && <p className="email">{user.id}</p>}
          {news !== undefined && <output className="news">{news}</output>}
        </div>
        <div className="actions">{actions}</div>
      </div>
      <Collapse in={isOpen} unmountOnExit onEntered={() => setEntered(true)} onExit={() => setEntered(false)}>
        <div className={`details ${hasEntered ? 'detail-animation-enter-done' : ''}`}>
          <p>{name}</p>
          <div className="roles">
            {user.roles.map((role) => (
              <span key={role} className="role-tag">
                {roleText(t, role, callType)}
              </span>
            ))}
          </div>
        </div>
      </Collapse>
    </div>
  );
}
