import type { NewGroup } from '../../../../protocol/chat.ts';
import { useDraft } from '../../../components/records/useDraft.ts';
import { useSaveOnce } from '../../../components/records/useSaveOnce.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useService } from '../../../core/useShell.ts';
import { createChatActions } from '../chatActions.ts';
import { createChatService } from '../chatService.ts';
import type { Chat } from '../rules.ts';
import { GroupEditor, type Details } from './GroupEditor.tsx';

/** Ends when the server has the group, so that a failure loses nothing. */
export default function NewGroupDialog({
  locals,
  close,
  cancel,
}: DialogProps<{ localGroup: NewGroup }, Chat>) {
  const { getChat, getGroupChatWithPartners, updateChat } = useService(createChatActions);
  const { chats } = useService(createChatService);
  const saveOnce = useSaveOnce(chats.getChats, ({ name }) => name);
  const { draft, setDraft, storeAll, hold, isSaving } = useDraft<Details>(locals.localGroup, {});

  async function create() {
    let chat: Chat | undefined;
    const isMade = await storeAll(async ({ name = '', description = '', icon }) => {
      const found = await saveOnce(name, async (made) => {
        const words = { name, description };
        chat = made
          ? await updateChat({ ...(await getChat(made)), ...words, icon })
          : await getGroupChatWithPartners({ ...locals.localGroup, ...words, icon: icon ?? undefined });
      });
      chat ??= await getChat(found);
    });
    if (isMade && chat) close(chat);
  }

  return (
    <GroupEditor
      localMode="create"
      group={draft}
      onChange={(changes) => setDraft((now) => ({ ...now, ...changes }))}
      isSaving={isSaving}
      onSave={() => hold(create)}
      onCancel={cancel}
    />
  );
}
