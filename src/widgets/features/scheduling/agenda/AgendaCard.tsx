import { memo, useState } from 'react';

import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { LatePart } from '../../../../ui/notices/LateContent.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { writeCallDate } from '../../sessions/callFacts.ts';
import { createWantedCall } from '../../sessions/join/wantedCall.ts';
import { ownInviteID } from './agendaRules.ts';

const CallDetails = lazyPart(() => import('./CallDetails.tsx'));

interface AgendaCardProps {
  call: ScheduledCall;
  userID?: string;
  canJoin: boolean;
  canChange: boolean;
}

/** One call of the agenda: what and when, and the way in. */
export const AgendaCard = memo(function AgendaCard(props: AgendaCardProps) {
  const { call, userID, canJoin } = props;
  const { translationService, router } = useWidgets();
  const wantedCall = useService(createWantedCall);
  const t = useTexts();
  const [isOpen, setOpen] = useState(false);
  const weekday = translationService.getTranslationDay(new Date(call.startDate).getDay());

  return (
    <article className="agenda-card" aria-label={call.title}>
      <div className="agenda-card-head">
        <div className="agenda-card-words">
          <h3>{call.title}</h3>
          <p>{`${weekday}, ${writeCallDate(call, translationService.getLanguage())}`}</p>
          <p>
            <Icon name="account_circle" size={18} />
            {call.owner?.name}
            {call.isRecording && (
              <span className="agenda-recording">
                <Icon name="fiber_manual_record" size={14} />
                {t('scheduling.agenda.card.info.recording')}
              </span>
            )}
          </p>
          {call.location && (
            <p>
              <Icon name="location_on" size={18} />
              {call.location}
            </p>
          )}
        </div>
        <div className="agenda-card-tools">
          {canJoin && (
            <button
              type="button"
              className="bar-button is-primary"
              onClick={() => {
                wantedCall.want(call.callID);
                router.go(`/join/${call.callID}/${ownInviteID(call, userID)}`);
              }}
              vuzix-focus="true"
            >
              {t('scheduling.agenda.card.actions.join')}
            </button>
          )}
          <IconButton
            icon="expand_more"
            className="agenda-card-toggle"
            label={t('scheduling.agenda.card.actions.details')}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
          />
        </div>
      </div>
      {isOpen && (
        <LatePart standIn={<Loader size="small" />}>
          <CallDetails call={call} userID={userID} canChange={props.canChange} />
        </LatePart>
      )}
    </article>
  );
});
