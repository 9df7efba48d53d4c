import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';

/** Whether something new waits behind the bell. The shell tells it before there is a screen. */
export function createBell({ shellBridge }: Pick<Widgets, 'shellBridge'>) {
  const hasUnread = state(false);
  shellBridge.on('conference:notifications', (news) => hasUnread.set(news.hasUnread));
  return hasUnread;
}
