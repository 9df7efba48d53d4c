import { Icon } from '../../../../ui/icons/Icon.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { shownName } from '../../../core/call/partyOf.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { isInitiator, readDate, timeOf, type CallEntry } from '../callEntry.ts';

import './callContents.css';

export function ChatTab({ call }: { call: CallEntry }) {
  const t = useTexts();
  const messages = (call.chatMessages ?? [])
    .map((message, place) => ({ ...message, place, date: readDate(message.date) }))
    .toSorted((a, b) => Number(a.date) - Number(b.date));
  if (messages.length === 0) {
    return <ListNotice icon="chat_bubble_outline" text={t('dialog.callhistory.tab.chat.text.noMessages')} />;
  }
  return (
    <ul className="call-lines">
      {messages.map(({ place, date, from, chatMessage }) => (
        <li key={place} className="call-message">
          <span>{`${timeOf(date)} - `}</span>
          <b>{`${shownName(t, `${from ?? ''}`)}: `}</b>
          <bdi>{`${chatMessage ?? ''}`}</bdi>
        </li>
      ))}
    </ul>
  );
}

export function ParticipantsTab({ call }: { call: CallEntry }) {
  const t = useTexts();
  const members = call.participants?.length
    ? call.participants.map(({ id, name }, place) => ({ place, id, name, isOwner: isInitiator(call, id) }))
    : [{ place: 0, id: undefined, name: call.ownerEmail, isOwner: true }];
  return (
    <ul className="call-lines">
      {members.toReversed().map(({ place, id, name, isOwner }) => (
        <li key={place} className="call-member">
          <Icon name="person" />
          <div>
            <b>{shownName(t, name || '') || t('dialog.callhistory.tab.participants.text.anonymousUser')}</b>
            {id && <span>{id}</span>}
            <span>
              {t(`dialog.callhistory.tab.participants.text.${isOwner ? 'callInitiator' : 'participant'}`)}
            </span>
          </div>
        </li>
      ))}
    </ul>
  );
}
