import { Icon } from '../../../ui/icons/Icon.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import type { Chat } from './rules.ts';

import './chat.css';

export function ChatIcon({ chat: { iconURL, isMuted } }: { chat: Chat }) {
  const t = useTexts();
  return (
    <span className="chat-icon">
      {isMuted ? (
        <Icon name="notifications_off" label={t('directive.chat.isMuted')} />
      ) : iconURL ? (
        <img src={iconURL} alt="" />
      ) : (
        <Icon name="group" />
      )}
    </span>
  );
}
