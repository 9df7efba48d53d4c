import { useValue } from '../../../ui/hooks/useValue.ts';
import { useService } from '../../core/useShell.ts';
import { createChatService } from './chatService.ts';

const MOST = 99;

/** The number of unread messages, in no more than two digits. */
export function UnreadBadge() {
  const count = useValue(useService(createChatService).chats.unread);
  return count > 0 && <span className="badge">{count > MOST ? `${MOST}+` : count}</span>;
}
