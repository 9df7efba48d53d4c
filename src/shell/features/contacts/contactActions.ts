import type { NewGroup } from '../../../protocol/chat.ts';
import type { ContactRecord } from '../../../protocol/contacts.ts';
import { reachOf } from '../../components/reach.ts';
import type { Shell } from '../../core/shell.ts';
import { createChatDialogs } from '../chat/chatDialogs.ts';
import { createMachineCalls } from '../masterdata/machines/callAboutMachine.ts';

type Needs = Pick<Shell, 'callControl' | 'feature' | 'platform' | 'service'>;

/** What one can do with a contact. */
export function createContactActions({ callControl, feature, platform, service }: Needs) {
  const mayChat = () => feature.getFeature('CHAT').isAccessable();

  return {
    mayChat,
    /** Whether the list was opened in a call. A press on a contact calls then, and chatting has a button of its own. */
    wasInCall: callControl.getCallID() !== '',
    async call(contact: ContactRecord) {
      if (!reachOf(contact).isAbleToCall) return;
      // On glasses a call is one word or one key away.
      if (platform.vuzix) callControl.openDialogAndCallUser(contact, null);
      else await service(createMachineCalls).call(contact);
    },
    async chat(contact: ContactRecord) {
      if (mayChat()) await service(createChatDialogs).openChatWith(contact);
    },
    async groupChat(group: NewGroup) {
      if (mayChat()) await service(createChatDialogs).startGroup(group);
    },
  };
}

export type ContactActions = ReturnType<typeof createContactActions>;
