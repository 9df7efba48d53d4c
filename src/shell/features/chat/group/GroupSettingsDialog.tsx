import { useState } from 'react';

import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { PendingRecords } from '../../../components/records/PendingRecords.tsx';
import { useContacts } from '../../../components/records/useContacts.ts';
import { findIn, useDraft } from '../../../components/records/useDraft.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { isAgreed } from '../../../core/overlays/question.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createChatActions } from '../chatActions.ts';
import { createChatService } from '../chatService.ts';
import { ContactOffers } from '../ContactOffers.tsx';
import { getParticipant, type Chat } from '../rules.ts';
import { membersOf } from '../view/rules.ts';
import { GroupEditor } from './GroupEditor.tsx';
import { asEdited, joinGroup, mayRemove, withMember, withoutMember } from './rules.ts';

type Result = { message: 'chat:updated'; data: Chat } | { message: 'chat:deleted'; data: null };

export default function GroupSettingsDialog({
  locals,
  close,
  cancel,
}: DialogProps<{ localGroup: Chat }, Result>) {
  const { auth, dialogs, logger, toast } = useShell();
  const { deleteChat, getChat, updateChat } = useService(createChatActions);
  const { chats } = useService(createChatService);
  const t = useTexts();
  const [search, setSearch] = useState('');
  const {
    draft: group,
    setDraft,
    others,
    storeAll,
    hold,
    isSaving,
  } = useDraft(asEdited(locals.localGroup), {
    find: findIn(chats.getChats, locals.localGroup, asEdited),
    join: joinGroup,
  });
  const { records: contacts, retry } = useContacts();

  async function save() {
    let stored: Chat | undefined;
    const isStored = await storeAll(async (written) => {
      stored = undefined;
      stored = await updateChat(written);
    });
    if (isStored) close({ message: 'chat:updated', data: stored ?? (await getChat(group._id)) });
  }

  async function remove() {
    const question = {
      title: t('dialog.update.chat.group.confirm.title'),
      text: t('dialog.update.chat.group.confirm.textContent'),
      ok: t('general.button.ok'),
      cancel: t('general.button.cancel'),
      isDeletion: true,
    };
    if (!(await isAgreed(dialogs, question))) return;
    try {
      await deleteChat(group._id);
      close({ message: 'chat:deleted', data: null });
    } catch (error) {
      logger.error('Chat:', error);
      toast.show({ text: 'general.label.errorDuringDeletion', type: 'error' });
      cancel();
    }
  }

  return (
    <GroupEditor
      localMode="update"
      group={group}
      others={others}
      onChange={(changes) => setDraft((now) => ({ ...now, ...changes }))}
      isSaving={isSaving}
      onSave={() => hold(save)}
      onDelete={() => void remove()}
      onCancel={cancel}
    >
      <h3>{t('dialog.update.chat.group.participants')}</h3>
      <SearchBar
        value={search}
        onChange={setSearch}
        placeholder={t('dialog.update.chat.group.searchContacts')}
      />
      {contacts === 'failed' && <PendingRecords records={contacts} retry={retry} />}
      {Array.isArray(contacts) && (
        <ContactOffers
          contacts={contacts.filter(({ _id }) => !getParticipant(group, _id))}
          search={search}
          icon="person_add"
          onChoose={(contact) => {
            setSearch('');
            setDraft(withMember(group, contact, new Date()));
          }}
        />
      )}
      <ul className="chat-group-members">
        {membersOf(group).map((user) => {
          const isOwner = user._id === group.owner?._id;
          return (
            <li key={user._id}>
              <IconButton
                icon={isOwner ? 'flag' : 'outlined_flag'}
                label={t('dialog.update.chat.group.setAsGroupAdmin', { user: user.name })}
                aria-pressed={isOwner}
                onClick={() => setDraft({ ...group, owner: user })}
              />
              <span className="chat-one-line" title={user.email}>
                {user.name}
              </span>
              {mayRemove(group, user, auth.getCurrentUser()._id) && (
                <IconButton
                  icon="person_remove"
                  label={t('dialog.update.chat.group.removeParticipantFromChat', { user: user.name })}
                  onClick={() => setDraft(withoutMember(group, user))}
                />
              )}
            </li>
          );
        })}
      </ul>
    </GroupEditor>
  );
}
