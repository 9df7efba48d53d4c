import type { HistoryEntry } from '../../../../protocol/conference.ts';

const SHOWN = new Set(['chat', 'join', 'hang_up']);

export const isChat = ({ action }: HistoryEntry): boolean => action.name === 'chat';

/** The key of a message. It is the same before and after the server has stored the message. */
export const keyOf = ({ id, action }: HistoryEntry): string =>
  typeof action.params.id === 'string' ? action.params.id : id;

/** The entries that the chat shows. A message is grouped when the line above it is its sender's too. */
export function chatLines(history: HistoryEntry[]): { entry: HistoryEntry; isGrouped: boolean }[] {
  const shown = history.filter(({ action }) => SHOWN.has(action.name));
  return shown.map((entry, place) => {
    const above = shown[place - 1];
    return { entry, isGrouped: above !== undefined && isChat(above) && above.user.id === entry.user.id };
  });
}

/** The time as "14:05" in every language. Empty when the timestamp is invalid. */
export function clockTime(timestamp: string): string {
  const time = new Date(timestamp);
  return Number.isNaN(time.getTime()) ? '' : time.toTimeString().slice(0, 5);
}

type Scrolling = Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>;

export function isScrolledUp({ scrollTop, scrollHeight, clientHeight }: Scrolling): boolean {
  const range = scrollHeight - clientHeight;
  return range > 0 && scrollTop / range <= 0.98;
}
