import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { deleteSurely } from '../../../shared/requests/surely.ts';
import { state, type Readable } from '../../../shared/state.ts';
import { createPassing, type Passing } from '../../core/overlays/passing.ts';
import type { Shell } from '../../core/shell.ts';
import { createChatService } from '../chat/chatService.ts';
import { createParticipantsService } from '../participants/participantsService.ts';
import { categoryOf, wordsOf, type Targets } from './categories.ts';
import { askWithNextPress, showDesktopNotice } from './desktopNotice.ts';
import { completed, isUnread, showable } from './rules.ts';

export interface NotificationService {
  /** The oldest first. */
  notifications: Readable<readonly NotificationRecord[]>;
  status: Readable<'loading' | 'ready' | 'failed'>;
  /** What just arrived, for a few seconds. */
  popUp: Pick<Passing<{ record: NotificationRecord }>, 'current' | 'fadeOut'>;
  /** Asks the server for the list. */
  initialize(): Promise<void>;
  /** Takes one that the server just sent. */
  receive(record: NotificationRecord): void;
  /** Somebody tapped a push message or a notice on the desktop. */
  open(record: NotificationRecord): void;
  /** The text key of the button that does what the notification is about; nothing while that isn't possible. */
  getAction(record: NotificationRecord): string | undefined;
  performAction(record: NotificationRecord): Promise<void>;
  markAsRead(record: NotificationRecord, reportChat?: boolean): Promise<void>;
  /** Removes it from the list at once. When the server refuses, it comes back, and a message says so. */
  removeNotification(record: NotificationRecord): Promise<void>;
  dismissAllNotifications(): void;
}

type Needs = Targets &
  Pick<
    Shell,
    | 'app'
    | 'broadcasts'
    | 'http'
    | 'line'
    | 'logger'
    | 'panels'
    | 'platform'
    | 'sessionControl'
    | 'socket'
    | 'sound'
    | 'texts'
    | 'toast'
  >;

const POP_UP_TIME = 8400;
/** On glasses people read a small picture, and walk to the button with two keys. In a call it would cover what they see. */
const POP_UP_TIME_ON_GLASSES = 30_000;
const TITLE_TIME = 5000;
const NEWS = 'views.notifications.service.newNotificationTitle';

const callerOf = (record: NotificationRecord) =>
  record.category === 'missed_call' ? record.metadata.partner?.id : undefined;

/** Mirrors the server's list of what happened to the signed-in user, and tells what is new. */
export function createNotificationService(needs: Needs): NotificationService {
  const { app, auth, broadcasts, callControl, http, line, logger } = needs;
  const chat = needs.service(createChatService);
  const { panels, platform, sessionControl, socket, sound, texts, toast } = needs;
  const participants = needs.service(createParticipantsService);
  const whoWaits = () => participants.lists.get().invited.flatMap(({ email }) => email ?? []);
  let waiting = whoWaits();
  const notifications = state<readonly NotificationRecord[]>([]);
  const status = state<'loading' | 'ready' | 'failed'>('loading');
  const popUp = createPassing<{ record: NotificationRecord; delay: number }>();
  const announced = new Set<string>();
  let question: AbortController | null = null;
  let resets = 0;
  let titleTimer: ReturnType<typeof setTimeout> | undefined;

  const fail = (error: unknown) => logger.error('Notification-Service:', error);

  async function initialize() {
    question?.abort();
    const { signal } = (question = new AbortController());
    if (notifications.get().length === 0) status.set('loading');
    try {
      const isAsked = (await auth.isLoggedInAsync()) && !auth.isAdmin();
      if (isAsked && !platform.iOS && !platform.android) askWithNextPress();
      const ask = () => http.call('GET /api/users/me/notifications', { signal });
      const answer = isAsked ? await http.insist(ask, { signal, isDispensable: true }) : [];
      if (signal.aborted) return;
      notifications.set(withoutMuted(showable(answer, texts)));
      status.set('ready');
      removeReadInChat(notifications.get());
      readWaysIn(notifications.get());
      if (platform.vuzix) showWayIn();
      logger.dev('Notification-Service: Initialized.');
    } catch (error) {
      if (signal.aborted) return;
      status.set('failed');
      fail(error);
    }
    question = null;
  }

  /** Leaves out the messages of muted chats. Returns the same list when there are none, so that nothing is drawn anew. */
  function withoutMuted(list: readonly NotificationRecord[]) {
    const heard = list.filter((one) => one.category !== 'chat' || !chat.isMuted(one.metadata.msg?.chat));
    return heard.length === list.length ? list : heard;
  }

  /** Takes over a change. A list that is on its way may not know it, so it's asked for again. */
  function change(next: readonly NotificationRecord[]) {
    notifications.set(next);
    if (question) void initialize();
  }

  function reset() {
    resets++;
    question?.abort();
    question = null;
    notifications.set([]);
    announced.clear();
    status.set('ready');
    popUp.clear();
  }

  async function remove(record: NotificationRecord) {
    const withoutIt = () => notifications.get().filter(({ _id }) => _id !== record._id);
    notifications.set(withoutIt());
    if (popUp.current.get()?.record._id === record._id) popUp.fadeOut();
    await deleteSurely(() => http.call('DELETE /api/users/me/notifications/:id', { id: record._id }));
    change(withoutIt());
  }

  async function removeNotification(record: NotificationRecord) {
    const place = notifications.get().findIndex(({ _id }) => _id === record._id);
    const resetsBefore = resets;
    try {
      await remove(record);
    } catch (error) {
      fail(error);
      if (resets !== resetsBefore) return;
      const others = notifications.get().filter(({ _id }) => _id !== record._id);
      notifications.set(others.toSpliced(place, 0, record));
      toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
    }
  }

  /** Removes the questions to enter the call that nobody has to answer any more. */
  function removeAnswered() {
    const before = waiting;
    waiting = whoWaits();
    const gone = before.filter((email) => !waiting.includes(email));
    for (const record of notifications.get()) {
      if (record.category !== 'join_request') continue;
      const { callID, user } = record.metadata.inquirer ?? {};
      const isOver = gone.includes(user?.email ?? '') && callID === callControl.getCallID();
      if (isOver) remove(record).catch(fail);
    }
  }

  /** Removes the notifications of messages in the chat that the person sees, because they read them there. */
  function removeReadInChat(records: readonly NotificationRecord[]) {
    for (const record of records) {
      if (record.category === 'chat' && chat.isSeen(record.metadata.msg?.chat?._id))
        remove(record).catch(fail);
    }
  }

  async function markAsRead(record: NotificationRecord, reportChat = false) {
    if (!isUnread(record)) return;
    try {
      await http.call('PUT /api/users/me/notifications/:id', { id: record._id });
    } catch (error) {
      const wasRead = error instanceof RequestError && error.status === 304;
      if (!wasRead) return fail(error);
    }
    change(notifications.get().map((one) => (one._id === record._id ? { ...one, is_read: true } : one)));
    if (reportChat && record.category === 'chat' && record.metadata.msg) {
      chat.setMessageRead(record.metadata.msg);
    }
  }

  /** The server hears of one after the other: there may be hundreds, and the chat's own messages are on their way, too. */
  async function readChat(id: string) {
    const isNews = (one: NotificationRecord) =>
      one.category === 'chat' && isUnread(one) && one.metadata.msg?.chat?._id === id;
    const news = notifications.get().filter(isNews);
    const messages = news.flatMap((one) => (one.category === 'chat' ? (one.metadata.msg ?? []) : []));
    // The chat names only those that it has loaded. Without a line nobody reads them.
    if (line.isUp.get()) chat.tellRead(messages);
    const resetsBefore = resets;
    notifications.set(notifications.get().map((one) => (isNews(one) ? { ...one, is_read: true } : one)));
    for (const one of news) if (resets === resetsBefore) await markAsRead(one);
  }

  const actionOf = (record: NotificationRecord) => {
    const action = categoryOf(record)?.action;
    return action?.isOffered(record, needs) ? action : undefined;
  };

  async function performAction(record: NotificationRecord) {
    const action = actionOf(record);
    popUp.fadeOut();
    broadcasts.send('notification:center:close');
    if (!action) return;
    const fits = action.isRing && sessionControl.live.get().isAlone;
    if (action.startsCall && callControl.getCallID() !== '' && !fits) {
      // The buttons of the call are at the bottom.
      const position = { vertical: 'top', horizontal: 'center' } as const;
      toast.show({ text: 'general.error.alreadyInAConference', type: 'info', position });
      // An invitation is still good when the running call is over. Glasses, which have no list, then show what is unread.
      if (!action.isFinal && !platform.vuzix) await markAsRead(record);
      return;
    }
    try {
      if ((await action.run(record, needs)) === false) throw new Error(`${record.category} did not open.`);
    } catch (error) {
      fail(error);
      toast.show({ text: 'general.label.error', type: 'error' });
      return;
    }
    if (action.isFinal) return void remove(record).catch(fail);
    // Whoever calls back has answered all calls of that person. The earlier ones lie hidden below the latest.
    const caller = callerOf(record);
    const isAnswered = (one: NotificationRecord) =>
      caller !== undefined && callerOf(one) === caller && one._id !== record._id;
    const others = notifications.get().filter(isAnswered);
    await Promise.all([record, ...others].map((one) => markAsRead(one, true)));
  }

  function open(record: NotificationRecord) {
    const action = actionOf(record);
    const opened = action && !action.isDeliberate ? performAction(record) : markAsRead(record, true);
    opened.catch(fail);
  }

  const isKnown = (record: NotificationRecord) => categoryOf(record)?.isNews?.(record, needs) === false;

  /** Closes the pop-up when the person has opened its chat or entered its call by themselves. */
  function hideWhatIsKnown() {
    const shown = popUp.current.get();
    if (shown && isKnown(shown.record)) popUp.fadeOut();
  }

  /** Whoever is in a call has followed every invitation to it, whichever way they took. */
  function readWaysIn(records: readonly NotificationRecord[]) {
    for (const record of records) {
      if (categoryOf(record)?.action?.startsCall && isKnown(record)) void markAsRead(record);
    }
  }

  function announce(record: NotificationRecord) {
    readWaysIn([record]);
    removeReadInChat([record]);
    const words = wordsOf(record, texts);
    if (!words || announced.has(record._id) || isKnown(record)) return;
    announced.add(record._id);
    const known = notifications.get();
    if (!known.some(({ _id }) => _id === record._id)) change([...known, record]);
    if (!document.hasFocus() && !platform.iOS && !platform.android) {
      showDesktopNotice(words, () => open(record)).catch(fail);
    }
    if (panels.open.get() !== 'notifications' && !categoryOf(record)?.isOnPage?.(needs)) {
      const hasTime = platform.vuzix && callControl.getCallID() === '';
      if (words.title) popUp.show({ record, delay: hasTime ? POP_UP_TIME_ON_GLASSES : POP_UP_TIME });
      else logger.error('Notification-Service: No Text Provided.');
    }
    sound.play('notification');
    const title = texts.t(NEWS);
    // While it rings, the title names the caller.
    if (callControl.ringing.get().phase !== 'ringing') app.setTitle(title);
    clearTimeout(titleTimer);
    titleTimer = setTimeout(() => document.title === title && app.setTitle(), TITLE_TIME);
  }

  function receive(record: NotificationRecord) {
    const resetsBefore = resets;
    const tell = () => {
      if (resets === resetsBefore) showable([record], texts).forEach(announce);
    };
    if (texts.t(NEWS)) tell();
    // The start page does without these words, and the first news may come before anything else that needs them.
    else void texts.whole().catch(fail).then(tell);
  }

  /** Glasses have no list: who was away or in a call when invited would never find the way into a call that is open. */
  function showWayIn() {
    const leadsIn = (record: NotificationRecord) => {
      const action = categoryOf(record)?.action;
      return isUnread(record) && action?.startsCall && !action.isRing;
    };
    notifications.get().filter(leadsIn).slice(-1).forEach(receive);
  }

  notifications.watch(() =>
    broadcasts.send('notification:status', { read: !notifications.get().some(isUnread) }),
  );
  participants.lists.watch(removeAnswered);
  // After a reload the notifications may come before the chats, which know what is muted.
  chat.chats.list.watch(() => notifications.set(withoutMuted(notifications.get())));
  socket.on('notification:removed', ({ ids }) => {
    if (ids.includes(popUp.current.get()?.record._id ?? '')) popUp.fadeOut();
    change(notifications.get().filter(({ _id }) => !ids.includes(_id)));
  });
  socket.on('chat:message:deleted', (message) => {
    for (const one of notifications.get())
      if (one.category === 'chat' && one.metadata.msg?._id === message?._id) remove(one).catch(fail);
    change(notifications.get());
  });
  const followCenter = () => {
    if (panels.open.get() !== 'notifications') return;
    popUp.clear();
    if (!question && status.get() !== 'ready') void initialize();
  };
  panels.open.watch(followCenter);
  followCenter();
  broadcasts.on('AUTH:RESET', reset);
  broadcasts.on('chat:active', (id) => {
    if (!id) return;
    void readChat(id);
    hideWhatIsKnown();
  });
  broadcasts.on('callControl:callEstablished', platform.vuzix ? popUp.fadeOut : hideWhatIsKnown);
  broadcasts.on('callControl:callEstablished', () => readWaysIn(notifications.get()));
  broadcasts.on('callControl:callEnded', () => {
    if (!platform.vuzix) return;
    announced.clear();
    showWayIn();
  });
  broadcasts.on('notification:chat:read', (messageID) => {
    for (const record of notifications.get()) {
      if (record.category === 'chat' && record.metadata.msg?._id === messageID) void markAsRead(record);
    }
  });

  return {
    notifications,
    status,
    popUp,
    initialize,
    receive,
    open: (tapped) => open(completed(tapped)),
    getAction: (record) => actionOf(record)?.text,
    performAction,
    markAsRead,
    removeNotification,
    dismissAllNotifications() {
      // Sent when the line is back, it would also delete what came meanwhile.
      if (!line.isUp.get()) {
        toast.show({ text: 'general.label.systemNotReachable', type: 'error' });
        return;
      }
      socket.emit('notification:dismissAllNotifications', {});
      reset();
    },
  };
}
