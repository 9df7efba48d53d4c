import {
  CHAT_EVENTS,
  type ChatRecord,
  type ChatReference,
  type MessageMetadata,
  type MessageRecord,
  type NewGroup,
  type PageQuery,
} from '../../../protocol/chat.ts';
import type { BodyOf } from '../../../protocol/contract.ts';
import { isAnswer } from '../../../shared/requests/RequestError.ts';
import { deleteSurely, surely } from '../../../shared/requests/surely.ts';
import type { Shell } from '../../core/shell.ts';
import { createChatService, isNotEnabled } from './chatService.ts';
import { createOutbox } from './outbox.ts';
import { asRecord, isSound, type Chat } from './rules.ts';

type Needs = Pick<Shell, 'broadcasts' | 'http' | 'service' | 'toast'>;

/** What people do with chats and messages. */
export function createChatActions({ broadcasts, http, service, toast }: Needs) {
  const { chats } = service(createChatService);
  const outbox = service(createOutbox);

  const pauseChat = () => broadcasts.send('chat:pause');
  const resumeChat = () => broadcasts.send('chat:resume');

  async function create(body: BodyOf<'POST /api/chats'>): Promise<Chat> {
    const record = await http.call('POST /api/chats', { body });
    if (!record) throw new Error('Returned no chat.');
    const chat = await chats.prepareChat(record).catch((cause: unknown) => {
      throw new Error('Failed to prepare chat.', { cause });
    });
    chats.keep(chat);
    return chat;
  }

  async function changed(record: ChatRecord) {
    const chat = await chats.prepareChat(record);
    chats.keep(chat);
    broadcasts.send('chat:update');
    return chat;
  }

  /** Without an answer the server may have done it: its list tells. After a refusal the list shows why. */
  async function finish(send: () => Promise<unknown>, isDone: () => boolean) {
    const find = () => chats.getChats().then(isDone);
    await surely(send, { find }).catch(async (error: unknown) => {
      if (isAnswer(error)) await chats.getChats();
      throw error;
    });
  }

  const tellEvent = (
    chat: ChatReference,
    eventType: keyof typeof CHAT_EVENTS,
    details?: Pick<MessageMetadata, 'callID'>,
  ) =>
    outbox.sendChatMessage({
      chat,
      type: 'event',
      textContent: CHAT_EVENTS[eventType],
      metadata: { eventType, ...details },
    });

  return {
    tellEvent,
    async getChat(id: string | undefined): Promise<Chat> {
      if (id && !chats.find(id)) await chats.getChats();
      const chat = chats.find(id);
      if (!chat) throw new Error('Chat is missing.');
      return chat;
    },
    getChatMessage: (id: string, message: string) =>
      http.call('GET /api/chats/:id/messages/:message', { id, message }),
    async getChatMessages({ _id: id }: ChatReference, query: PageQuery, signal?: AbortSignal) {
      const { docs, count } = await http.call('GET /api/chats/:id/messages', { id, query, signal });
      return { docs: docs.filter(isSound), count };
    },
    async getDirectChatWithPartner({ _id: partner }: { _id?: string }): Promise<Chat> {
      if (!partner) throw new Error('Chat partner is missing.');
      return create({ type: 'direct', partner }).catch((error: unknown) => {
        if (isNotEnabled(error)) toast.show({ text: 'feature.error.chat.notEnabled', type: 'info' });
        else toast.show({ text: 'general.label.error', type: 'error' });
        throw error;
      });
    },
    getGroupChatWithPartners: (group: NewGroup) => create(group),
    async updateChat(chat: Chat) {
      const saved = await http.call('PUT /api/chats', { body: asRecord(chat) });
      chats.forgetIcon(chat._id);
      return changed(saved);
    },
    async toggleMute(id: string) {
      const wasMuted = chats.find(id)?.isMuted;
      const mute = () => http.call('POST /api/chats/:id/actions/mute', { id }).then(changed);
      await finish(mute, () => chats.find(id)?.isMuted !== wasMuted);
    },
    async leaveChat(id: string) {
      await finish(
        () => http.call('POST /api/chats/:id/actions/leavegroup', { id }),
        () => !chats.find(id),
      );
      outbox.forget(id);
      broadcasts.send('chat:update');
      tellEvent({ _id: id }, 'left_chat');
    },
    async deleteChat(id: string) {
      await finish(
        () => http.call('DELETE /api/chats/:id', { id }),
        () => !chats.find(id),
      );
      outbox.forget(id);
      broadcasts.send('chat:update');
    },
    async deleteChatMessage({ _id: id }: ChatReference, message: string) {
      await deleteSurely(() => http.call('DELETE /api/chats/:id/messages/:message', { id, message }));
    },
    forwardChatMessage(original: MessageRecord, targets: readonly ChatReference[]) {
      const { _id: originalMessage, type, textContent, attachments } = original;
      const { globalState: _, ...kept } = original.metadata ?? {};
      const copy = {
        type,
        textContent,
        attachments,
        isForwarded: true,
        metadata: { ...kept, originalMessage },
      };
      for (const chat of targets) outbox.sendChatMessage({ ...copy, chat });
    },
    /** The chat leaves the keys alone until what stands above it has ended. */
    whilePaused<Result>(above: Promise<Result>): Promise<Result> {
      pauseChat();
      return above.finally(resumeChat);
    },
  };
}
