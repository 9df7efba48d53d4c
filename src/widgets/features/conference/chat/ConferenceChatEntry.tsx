import { memo, type CSSProperties, type MouseEvent } from 'react';

import type { HistoryEntry, Participant } from '../../../../protocol/conference.ts';
import { urlify, type TextPart } from '../../../../shared/links/links.ts';
import { decodeChatText, isOneEmoji } from '../../../../shared/texts/chatText.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { memberName } from '../memberName.ts';
import { ProfileIcon } from '../participants/ProfileIcon.tsx';
import { clockTime } from './rules.ts';

interface ConferenceChatEntryProps {
  entry: HistoryEntry;
  isGrouped: boolean;
  isOwn: boolean;
  /** The message isn't in the server's history yet. */
  isSending?: boolean;
  /** The server's history is full, and hasn't taken the message. */
  isRefused?: boolean;
  /** Both are known only while the sender is connected. */
  skills?: Participant['skills'];
  color?: string;
  callType?: string;
}

/** One message. It is memoized, so that of a thousand messages only the one that changed is drawn again. */
export const ConferenceChatEntry = memo(function ConferenceChatEntry(props: ConferenceChatEntryProps) {
  const { entry, isGrouped, isOwn, isSending, isRefused, skills, color, callType } = props;
  const t = useTexts();
  const { name } = entry.user;
  const look: CSSProperties & { '--sender'?: string } = { '--sender': color || undefined };
  return (
    <div className={`chat-entry ${isOwn ? 'me' : ''} ${isGrouped ? 'is-grouped' : ''}`}>
      {isGrouped ? (
        <div className="entry-initials-placeholder" />
      ) : (
        <ProfileIcon className="entry-initials" user={{ name, skills, color }} callType={callType} />
      )}
      <article className="output" data-entry={entry.id} tabIndex={-1}>
        {!isGrouped && (
          <p className="name" style={look}>
            {isOwn ? t('conference.chat.entry.me') : memberName(t, name)}
          </p>
        )}
        {entry.isHidden ? (
          <p className="message is-deleted">{t('conference.chat.deleted-message')}</p>
        ) : (
          <Message text={decodeChatText(entry.action.params.message)} />
        )}
        <span className="time-stamp">
          {isRefused && t('conference.chat.refused')}
          {isSending && !isRefused && t('conference.chat.sending')}
          {!isSending && clockTime(entry.action.timestamp)}
        </span>
      </article>
    </div>
  );
});

function Message({ text }: { text: string }) {
  if (isOneEmoji(text)) return <p className="message-big">{text}</p>;
  return (
    <p className="message" dir="auto">
      {urlify(text).map(({ text, href }, place) => (href ? <Link key={place} {...{ text, href }} /> : text))}
    </p>
  );
}

function Link({ text, href }: Required<TextPart>) {
  const { openLink } = useKit();
  // The phone apps have no tabs, so their host opens the link. The tap also must not open the message's menu.
  function follow(click: MouseEvent) {
    click.preventDefault();
    click.stopPropagation();
    openLink(href);
  }
  return (
    <a href={href} target="_blank" rel="noopener noreferrer" onClick={follow}>
      {text}
    </a>
  );
}

export const ConferenceChatDivider = memo(function ConferenceChatDivider({ entry }: { entry: HistoryEntry }) {
  const t = useTexts();
  const key =
    entry.action.name === 'join' ? 'conference.chat.divider.join' : 'conference.chat.divider.hangup';
  return (
    <div className="conference-chat-divider">
      <span className="conference-chat-divider-text">
        {t(key, { '{{user}}': memberName(t, entry.user.name) })}
      </span>
    </div>
  );
});
