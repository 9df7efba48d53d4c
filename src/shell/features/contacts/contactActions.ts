import type { ContactRecord } from '../../../protocol/contacts.ts';
import type { Chat, ChatGroup, ChatReference } from '../../core/awaited.ts';
import type { Machine } from '../../core/call/callControl.ts';
import type { Shell } from '../../core/shell.ts';
import { isAbleToCall } from './rules.ts';

type Needs = Pick<Shell, 'callControl' | 'chat' | 'feature' | 'logger' | 'machines' | 'platform'>;

/** What one can do with a contact. */
export function createContactActions(needs: Needs) {
  const { callControl, chat, feature, logger, machines, platform } = needs;

  /** Rejects when the person turned back. */
  async function chooseMachine(): Promise<Machine | null> {
    if (!machines || platform.vuzix || !feature.isEnabled('MACHINES')) return null;
    const known = await machines.get().catch(() => []);
    return known.length > 0 ? machines.choose(known) : null;
  }

  async function callContact(contact: ContactRecord) {
    if (!isAbleToCall(contact)) return;
    try {
      const machine = await chooseMachine();
      callControl.openDialogAndCallUser(contact, machine);
    } catch {
      // There shall be no call.
    }
  }

  const mayChat = () => chat !== undefined && feature.getFeature('CHAT').isAccessable();

  async function openChat(find: (service: Chat) => Promise<ChatReference>) {
    if (!chat || !mayChat()) return;
    try {
      chat.openChatDialog(await find(chat));
    } catch (error) {
      // The chat service has told the person.
      logger.error(new Date().toISOString(), error);
    }
  }

  return {
    mayChat,
    /** When the list opened. A press on a contact calls then, and chatting has a button of its own. */
    wasInCall: callControl.getCallID() !== '',
    call: callContact,
    chat: (contact: ContactRecord) => openChat((chat) => chat.getDirectChatWithPartner(contact)),
    groupChat: (group: ChatGroup) =>
      openChat(async (chat) => chat.getGroupChatWithPartners(await chat.nameGroup(group))),
  };
}

export type ContactActions = ReturnType<typeof createContactActions>;
