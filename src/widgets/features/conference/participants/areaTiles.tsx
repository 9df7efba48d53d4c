import type { ReactNode } from 'react';

import type { Participant } from '../../../../protocol/conference.ts';
import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { HandIcon } from '../../../../ui/icons/HandIcon.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { BadgeIconButton } from '../controls/BadgeIconButton.tsx';
import { memberName } from '../memberName.ts';
import { ParticipantActionsMenu } from './ParticipantActionsMenu.tsx';
import { ParticipantTile } from './ParticipantTile.tsx';
import { menuFor } from './rules.ts';
import { SwipeRow } from './SwipeRow.tsx';

interface TileProps {
  user: Participant;
  me: Participant;
  callType?: string;
}

const tileOf = ({ user, me, callType }: TileProps) => ({
  user,
  callType,
  showDetails: hasPermission('access_participant_details', me, user),
});

export function WaitingAreaTile({ isSwipeable, ...props }: TileProps & { isSwipeable: boolean }) {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const answer = (isAllowedToJoin: boolean) =>
    sendConferenceAction({ name: 'join_response', params: { isAllowedToJoin }, destination: props.user.id });

  const actions = (
    <div className="waiting-area-actions">
      <BadgeIconButton
        icon="check"
        iconColor="black"
        bgColor="rgb(var(--color-success))"
        ariaLabel={t('conference.participants.accept-join')}
        onClick={() => answer(true)}
      />
      <BadgeIconButton
        icon="close"
        iconColor="black"
        bgColor="rgb(var(--color-error))"
        ariaLabel={t('conference.participants.denie-join')}
        isFinal
        onClick={() => answer(false)}
      />
    </div>
  );
  const tile = <ParticipantTile {...tileOf(props)} className="waiting-area-tile" actions={actions} />;
  return isSwipeable ? <SwipeRow onSwipe={answer}>{tile}</SwipeRow> : tile;
}

function Indicator({
  label,
  className = '',
  children,
}: {
  label: string;
  className?: string;
  children: ReactNode;
}) {
  return (
    <button type="button" disabled className={`icon-button ${className}`} aria-label={label} title={label}>
      {children}
    </button>
  );
}

function MicrophoneIndicator({ live }: Pick<Participant, 'live'>) {
  const t = useTexts();
  const { inProgress, muted, thresholdReached } = live.audio;
  return (
    <Indicator
      label={t(muted ? 'conference.participants.microphone-off' : 'conference.participants.microphone-on')}
    >
      {inProgress ? (
        <span className="active-area-circular-progress">
          <span className="spinner" />
        </span>
      ) : (
        <Icon name={muted ? 'mic_off' : 'mic'} className={!muted && thresholdReached ? 'pulsating' : ''} />
      )}
    </Indicator>
  );
}

export function ActiveAreaTile(props: TileProps) {
  const { user, me, callType } = props;
  const t = useTexts();
  const offer = menuFor(me, user);
  const actions = (
    <div className="active-area-actions">
      <Indicator
        label={t('conference.participants.hand-raised')}
        className={user.live.metadata.hand ? 'hand' : 'hand hidden'}
      >
        <HandIcon className="custom-icon" />
      </Indicator>
      <MicrophoneIndicator live={user.live} />
      {offer && <ParticipantActionsMenu user={user} offer={offer} callType={callType} />}
    </div>
  );
  return <ParticipantTile {...tileOf(props)} isMe={user.id === me.id} actions={actions} />;
}

export function LeftAreaTile(props: TileProps) {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const { id, name, calledAgain } = props.user;
  const isRinging = calledAgain === 'ringing';
  const actions = (
    <div className="left-area-actions">
      <IconButton
        icon="call"
        iconSize={20}
        label={t('conference.participants.reinvite')}
        aria-busy={isRinging}
        onClick={() =>
          isRinging || sendConferenceAction({ name: 'reinvite', params: { id }, destination: 'me' })
        }
      />
    </div>
  );
  return (
    <ParticipantTile
      {...tileOf(props)}
      className="left-area-tile"
      hideDecorator
      news={
        calledAgain
          ? t(`conference.participants.calledAgain.${calledAgain}`, { '${0}': memberName(t, name) })
          : ''
      }
      actions={actions}
    />
  );
}
