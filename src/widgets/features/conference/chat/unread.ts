import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice, type ConferenceSlice } from '../conferenceSlice.ts';
import { createDrawers } from '../overlay/drawers.ts';
import { isChat } from './rules.ts';

/** The number on the chat's button. Nothing is unread when the last message is the member's own. */
export function unreadMessages({ call, currentParticipant: me }: ConferenceSlice, isOpen: boolean): number {
  const messages = call.history.filter(isChat);
  if (isOpen || messages.at(-1)?.user.id === me.id) return 0;
  return Math.max(0, messages.length - (me.persistences.lastSeenChatMessage || 0));
}

/**
 * Sets the read mark when the chat opens and when the member leaves; while it is open, `useReading` moves the mark on.
 * Sounds when somebody new speaks while the chat is closed.
 */
export function followChat(
  { service, shellBridge, widgetsStore }: Pick<Widgets, 'service' | 'shellBridge' | 'widgetsStore'>,
  signal: AbortSignal,
): void {
  const { beforeLeaving, sendConferenceAction } = service(createConference);
  const { drawer } = service(createDrawers);
  const current = () => conferenceSlice.of(widgetsStore.getState());
  const isOpen = () => drawer.get() === 'chat';
  let previousChatBadgeNumber = 0;

  function markRead(): void {
    if (!isOpen()) return;
    previousChatBadgeNumber = 0;
    const params = { lastSeenChatMessage: current().call.history.filter(isChat).length };
    sendConferenceAction({ name: 'update_persistences', params, destination: 'me' });
  }

  let { history } = current().call;
  function listen(): void {
    const conference = current();
    // Closing the chat on messages that were left unread is no news.
    if (conference.call.history === history) return;
    ({ history } = conference.call);
    const unread = unreadMessages(conference, isOpen());
    const [newest, before] = history.filter(isChat).slice(-2).toReversed();
    // Of a row of messages only the first sounds. What was read has ended the row.
    const isSpeakerNew = previousChatBadgeNumber === 0 || newest?.user.id !== before?.user.id;
    const isNews = unread > previousChatBadgeNumber && isSpeakerNew;
    previousChatBadgeNumber = unread;
    if (isNews && !conference.currentParticipant.live.metadata.soundMuted)
      shellBridge.send('conference:new-message');
  }

  beforeLeaving(markRead, { signal });
  for (const end of [drawer.watch(markRead), widgetsStore.subscribe(listen)]) {
    signal.addEventListener('abort', () => end());
  }
}
