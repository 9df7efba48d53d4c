import { state } from '../../../shared/state.ts';
import { useValue } from '../../../ui/useValue.ts';
import { useShell } from '../../core/useShell.ts';

const none = state(0);

const MOST = 99;

/** The number of unread chat messages as a badge shows it: nothing for none, and never more than two digits. */
export function useUnreadMessages(): string {
  const count = useValue(useShell().chat?.unreadMessages ?? none);
  if (count === 0) return '';
  return count > MOST ? `${MOST}+` : String(count);
}
