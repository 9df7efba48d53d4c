import {
  FEATURE_NOT_ENABLED,
  type Author,
  type ChatBodies,
  type ChatReference,
  type MessageRecord,
} from '../../../protocol/chat.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { dataOf } from '../../../shared/requests/RequestError.ts';
import { state } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import { createChats } from './chats.ts';
import { getParticipant, isSound, stateOf } from './rules.ts';

type Needs = Pick<
  Shell,
  | 'auth'
  | 'broadcasts'
  | 'feature'
  | 'http'
  | 'keptWork'
  | 'line'
  | 'logger'
  | 'platform'
  | 'service'
  | 'socket'
  | 'texts'
>;

/** The name under which what isn't sent yet is kept. */
export const OUTBOX = 'chat outbox';

type Acknowledgement = `chat:message:user:${'received' | 'state' | 'read'}`;

export const isNotEnabled = (error: unknown) => dataOf(error) === FEATURE_NOT_ENABLED;

/** Hears the server from the start: keeps the chats and what is unread, and acknowledges arrivals. */
export function createChatService(needs: Needs) {
  const { auth, broadcasts, feature, http, keptWork, line, logger, platform, service, socket } = needs;
  const chats = createChats(needs);
  const activeChat = state<string | null>(null);
  /** Whether nothing covers the open chat. */
  let isInFront = () => true;
  const heard = new Set<string>();

  function me(): Author {
    const { _id, email, name } = auth.getCurrentUser();
    return { _id, email, name };
  }

  const isAccessable = () => feature.getFeature('CHAT').isAccessable();
  const isActive = (id: string | undefined) => id !== undefined && id === activeChat.get();
  /** Nobody reads a chat that is covered or open in a window behind another one. A phone's app may lack the focus. */
  const isSeen = (id: string | undefined) =>
    isActive(id) &&
    isInFront() &&
    !document.hidden &&
    (platform.iOS || platform.android || document.hasFocus());
  const acknowledge = (event: Acknowledgement, id: string) => socket.emit(event, { from: me(), body: [id] });

  const isMessageRead = (message?: MessageRecord) =>
    !message || message.from?._id === me()._id || stateOf(message, me()._id)?.read === true;

  async function openOutbox() {
    const { createOutbox } = await loadCode(() => import('./outbox.ts'));
    return service(createOutbox);
  }

  async function initialize() {
    if (!auth.isLoggedIn() || auth.getRole() === 'admin' || !isAccessable()) return;
    try {
      await http.insist(chats.getChats, { isDispensable: true });
      logger.dev('Chat-Service: Initialized.');
      broadcasts.send('chat:initialized');
    } catch (error) {
      if (!isNotEnabled(error))
        logger.error('Chat-Service: Initialization failed. Feature not enabled.', error);
    }
  }

  function setMessageReceived(message: MessageRecord, id: string) {
    if (!stateOf(message, me()._id)?.received) acknowledge('chat:message:user:received', id);
  }

  function receive(message: MessageRecord) {
    if (!isAccessable() || !isSound(message) || !message._id) return;
    const { _id: id, chat, from } = message;
    const isNew = !heard.has(id);
    heard.add(id);
    broadcasts.send('chat:message', message);
    // The open chat names its members, and the group's editor starts from them.
    if (message.metadata?.eventType === 'left_chat') chats.refresh();
    if (from?._id === me()._id) return;
    if (isSeen(chat?._id)) {
      acknowledge('chat:message:user:state', id);
      broadcasts.send('notification:chat:read', id);
    } else {
      setMessageReceived(message, id);
      if (isNew) chats.countUnread(chat?._id, 1);
    }
  }

  socket.on('chat:message', receive);
  socket.on('chat:message:server:received', (receipt) =>
    broadcasts.send('chat:message:server:received', receipt),
  );
  socket.on('chat:message:user:state', (news) => {
    if (isActive(news?.chat)) broadcasts.send('chat:message:user:state', news);
  });
  socket.on('chat:message:user:typing', (news) => {
    if (isActive(news?.chat)) broadcasts.send('chat:message:user:typing', news);
  });
  socket.on('chat:message:deleted', (news) => {
    if (isActive(news?.chat?._id)) broadcasts.send('chat:message:deleted', news);
    // The list counts the unread messages and shows the last.
    else if (isAccessable()) chats.refresh();
  });

  socket.on('chat:updated', () => isAccessable() && chats.refresh());

  socket.on('chat:closed', ({ chat }) => {
    const name = chats.find(chat)?.name;
    chats.refresh();
    openOutbox().then((outbox) => outbox.close(chat, name), logger.error);
  });

  for (const event of ['connection:userConnected', 'connection:userDisconnected'] as const) {
    broadcasts.on(event, ({ email, onlineStatus }) =>
      chats.changePartner((partner) => partner.email === email, { onlineStatus }),
    );
  }
  broadcasts.on('availabilty:updated', (news) => {
    if (!news) return;
    const { user, ...changes } = news;
    chats.changePartner(({ _id }) => _id === user, changes);
  });

  // The team's features may come after the registration, and may change.
  let wasAccessable = false;
  const start = () => {
    wasAccessable = isAccessable();
    void initialize();
  };
  line.onBack(() => {
    start();
    // What an earlier page couldn't send leaves now.
    keptWork.ready.then(() => keptWork.find(OUTBOX) && openOutbox()).catch(logger.error);
  });
  broadcasts.on('features:updated', () => {
    if (line.isUp.get() && isAccessable() !== wasAccessable) start();
  });
  broadcasts.on('chat:update', () => isAccessable() && chats.refresh());
  broadcasts.on('AUTH:RESET', chats.clear);

  return {
    chats,
    isAccessable,
    isSeen,
    getActiveChat: activeChat.get,
    activeChat,
    setActiveChat(id: string | null, isUncovered = () => true) {
      isInFront = isUncovered;
      activeChat.set(id);
      broadcasts.send('chat:active', id);
    },
    /** A notification knows too little of its chat to tell. */
    isMuted: (chat: ChatReference | undefined) =>
      getParticipant(chats.find(chat?._id), me()._id)?.muted === true,
    isMessageRead,
    /** For servers that don't take a message as read when it was asked for. */
    tellRead(messages: readonly MessageRecord[]) {
      const body = messages.flatMap((message) => (isMessageRead(message) ? [] : (message._id ?? [])));
      if (body.length > 0) socket.emit('chat:message:user:read', { from: me(), body });
    },
    setMessageRead({ _id, chat }: MessageRecord) {
      if (!_id) return;
      acknowledge('chat:message:user:read', _id);
      // What was read by opening the chat doesn't count a second time.
      if (chats.find(chat?._id)?.unreadMessages !== 0) chats.countUnread(chat?._id, -1);
    },
    sendTyping(notice: Omit<ChatBodies['chat:message:user:typing'], 'user'>) {
      // Without a line it would be sent later, when it is long untrue.
      if (!line.isUp.get()) return;
      socket.emit('chat:message:user:typing', { from: me(), body: { ...notice, user: me().name } });
    },
  };
}
