import { useEffect, useState } from 'react';

import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { AgreeDisagreeDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { StoredHtml } from '../../../../ui/stored/StoredHtml.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets } from '../../../app/useWidgets.ts';
import { descriptionOf } from '../../sessions/callFacts.ts';
import { PreviewPicture } from '../../sessions/PreviewPicture.tsx';
import { iconOf, inOrder, participantsOf } from '../people.ts';
import { useFailure } from '../useFailure.ts';
import { createAgenda } from './agenda.ts';
import { ownInviteID } from './agendaRules.ts';

interface Props {
  call: ScheduledCall;
  userID?: string;
  canChange: boolean;
}

/** What an open card of the agenda adds. */
export default function CallDetails({ call, userID, canChange }: Props) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  useEffect(updateKeyFocus, [updateKeyFocus, canChange]);
  const heading = (key: string) => <h4>{t(`scheduling.agenda.card.text.${key}`)}</h4>;
  const inviteID = call.owner?._id === userID ? call.defaultInvitationID : ownInviteID(call, userID);
  const description = descriptionOf(call);

  return (
    <div className="agenda-card-details">
      {inviteID && <PreviewPicture call={call} inviteID={inviteID} />}
      {call.short_description && heading('shortDescription')}
      {call.short_description && <p>{call.short_description}</p>}
      {description && heading('longDescription')}
      {description && <StoredHtml html={description} />}
      {heading('participants')}
      <ul>
        {inOrder(participantsOf(call.invitations)).map((person) => (
          <li key={person.email}>
            <Icon name={iconOf(person)} />
            <span>
              {person.name ?? person.email}
              {person.name && <small>{person.email}</small>}
            </span>
          </li>
        ))}
      </ul>
      {canChange && heading('actions')}
      {canChange && <OwnerActions call={call} />}
    </div>
  );
}

function OwnerActions({ call: { callID, title } }: { call: ScheduledCall }) {
  const { router } = useWidgets();
  const agenda = useService(createAgenda);
  const t = useTexts();
  const tellFailure = useFailure();
  const [isAsking, setAsking] = useState(false);
  const [requestingRemoveCall, setRequesting] = useState(false);
  const text = (key: string) => t(`scheduling.agenda.card.${key}`);

  async function remove() {
    setAsking(false);
    setRequesting(true);
    await agenda.requestRemoveCall(callID).catch(tellFailure);
    setRequesting(false);
  }

  return (
    <div className="agenda-card-actions">
      <button
        type="button"
        className="button"
        onClick={() => router.go(`/scheduling/edit/${encodeURIComponent(callID)}`)}
        vuzix-focus="true"
      >
        {text('actions.edit')}
      </button>
      <button
        type="button"
        className="button"
        aria-busy={requestingRemoveCall}
        onClick={() => setAsking(!requestingRemoveCall)}
        vuzix-focus="true"
      >
        {text('actions.delete')}
      </button>
      <Themed>
        <AgreeDisagreeDialog
          open={isAsking}
          isFinal
          title={`${text('popup.title')}: ${title}`}
          content={text('popup.content')}
          agreeText={text('popup.title')}
          onAgree={() => void remove()}
          disagreeText={text('popup.disagree')}
          onDisagree={() => setAsking(false)}
        />
      </Themed>
    </div>
  );
}
