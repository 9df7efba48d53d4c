import { writeDotted } from '../../../../shared/dates.ts';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { ChatIcon } from '../ChatIcon.tsx';
import { listTime } from '../dates.ts';
import { timeOf, type Chat } from '../rules.ts';
import { directionOf, lastLine } from './rules.ts';

interface ChatRowProps {
  chat: Chat;
  /** Undefined while nothing is being chosen. */
  isSelected?: boolean;
  onPress(): void;
}

export function ChatRow({ chat, isSelected, onPress }: ChatRowProps) {
  const t = useTexts();
  const { name = '', description, message, unreadMessages: num } = chat;
  const isUnread = Boolean(message?.from && num) && isSelected === undefined;
  const date = new Date(timeOf(message));
  return (
    <li className={isUnread ? 'chat-row is-unread' : 'chat-row'} title={description}>
      <button type="button" onClick={onPress}>
        <ChatIcon chat={chat} />
        <span className="chat-row-name">{name}</span>
        {message && (
          <>
            <small title={writeDotted(date)}>{listTime(date, t)}</small>
            <span className="chat-row-last chat-one-line" dir={directionOf(message)}>
              {lastLine(message, t)}
            </span>
          </>
        )}
        {isUnread && (
          <span className="chat-row-dot">
            <span className="visually-hidden">{t('directive.chat.unread', { num })}</span>
          </span>
        )}
      </button>
      {isSelected !== undefined && <Checkbox label={name} checked={isSelected} onChange={onPress} />}
    </li>
  );
}
