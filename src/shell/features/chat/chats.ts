import type { ChatRecord, ChatUser } from '../../../protocol/chat.ts';
import { state } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import { isSound, withPartner, type Chat } from './rules.ts';

type Needs = Pick<Shell, 'auth' | 'http' | 'logger' | 'texts'>;

/** The user's chats, ready to be shown, and how much in them is unread. */
export function createChats({ auth, http, logger, texts }: Needs) {
  const list = state<readonly Chat[]>([]);
  const status = state<'loading' | 'ready' | 'failed'>('loading');
  const unread = state(0);
  const icons = new Map<string, { icon: string; address: string }>();
  let asking: { answer: Promise<readonly Chat[]>; life: AbortController } | undefined;
  let isOutdated = false;

  function forgetIcon(id: string) {
    URL.revokeObjectURL(icons.get(id)?.address ?? '');
    icons.delete(id);
  }

  async function iconOf({ _id: id, icon }: ChatRecord) {
    if (!icon) return undefined;
    try {
      if (icons.get(id)?.icon !== icon) {
        const address = URL.createObjectURL(await http.call('GET /api/chats/:id/icon', { id, isFile: true }));
        icons.set(id, { icon, address });
      }
    } catch (error) {
      logger.error('Chat-Service:', error);
    }
    return icons.get(id)?.address;
  }

  async function prepareChat(given: ChatRecord | undefined): Promise<Chat> {
    if (!given) throw new Error('prepareChat: No chat given.');
    const participants = given.participants.filter(Boolean);
    const chat = { ...given, participants, message: isSound(given.message) ? given.message : undefined };
    if (chat.type === 'group') return { ...chat, iconURL: await iconOf(chat) };
    if (chat.type !== 'direct') throw new Error('prepareChat: Invalid chat type.');
    return withPartner(chat, auth.getCurrentUser()._id, texts.t('directive.chat.deletedUser'));
  }

  async function load(signal: AbortSignal): Promise<readonly Chat[]> {
    const records = await http.call('GET /api/chats', { signal });
    if (records.length === 0) logger.dev('Chat-Service: No chats available.');
    const prepared = await Promise.allSettled(records.map(prepareChat));
    return prepared.flatMap((one) => (one.status === 'fulfilled' ? one.value : []));
  }

  async function loadUntilCurrent(signal: AbortSignal): Promise<readonly Chat[]> {
    try {
      while (isOutdated) {
        isOutdated = false;
        const before = list.get();
        const chats = await load(signal);
        signal.throwIfAborted();
        const known = new Set([...before, ...chats].map(({ _id }) => _id));
        // The server may not have known what was made meanwhile.
        list.set([...chats, ...list.get().filter(({ _id }) => !known.has(_id))]);
        unread.set(chats.reduce((sum, chat) => sum + (Number(chat.unreadMessages) || 0), 0));
        status.set('ready');
      }
    } catch (error) {
      if (signal.aborted) return [];
      status.set('failed');
      throw error;
    } finally {
      if (!signal.aborted) asking = undefined;
    }
    return list.get();
  }

  /** One question at a time, and one more for all who ask meanwhile: a busy chat must not flood the server. */
  function getChats(): Promise<readonly Chat[]> {
    const life = new AbortController();
    isOutdated = true;
    asking ??= { life, answer: loadUntilCurrent(life.signal) };
    return asking.answer;
  }

  const refresh = () => void getChats().catch((error) => logger.error('Chat-Service:', error));
  const find = (id: string | undefined) => list.get().find(({ _id }) => _id === id);
  const keep = (chat: Chat) =>
    list.set(
      find(chat._id) ? list.get().map((one) => (one._id === chat._id ? chat : one)) : [...list.get(), chat],
    );

  return {
    list,
    status,
    unread,
    find,
    keep,
    prepareChat,
    forgetIcon,
    getChats,
    refresh,
    /** A list that is on its way may not know of the change, so it's asked for again. */
    countUnread(id: string | undefined, change: number) {
      const chat = find(id);
      if (chat) keep({ ...chat, unreadMessages: Math.max(0, (chat.unreadMessages ?? 0) + change) });
      unread.set(Math.max(0, unread.get() + change));
      isOutdated = true;
    },
    changePartner(isMeant: (partner: ChatUser) => boolean, changes: Partial<ChatUser>) {
      for (const chat of list.get()) {
        if (chat.partner && isMeant(chat.partner))
          keep({ ...chat, partner: { ...chat.partner, ...changes } });
      }
    },
    clear() {
      asking?.life.abort();
      asking = undefined;
      for (const id of [...icons.keys()]) forgetIcon(id);
      list.set([]);
      unread.set(0);
      status.set('loading');
    },
  };
}
