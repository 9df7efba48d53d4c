import { useEffect, useState } from 'react';

import type { ContactRecord } from '../../../../protocol/contacts.ts';
import { SELDOM, useNow } from '../../../../ui/hooks/useNow.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useRetry } from '../../../../ui/notices/useRetry.ts';
import { useContacts } from '../../../components/records/useContacts.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createChatActions } from '../chatActions.ts';
import { createChatDialogs, loadChatDialog } from '../chatDialogs.ts';
import { createChatService } from '../chatService.ts';
import { ContactOffers } from '../ContactOffers.tsx';
import type { Chat } from '../rules.ts';
import { ChatRow } from './ChatRow.tsx';
import { listed } from './rules.ts';

import './chatList.css';

interface ChatListProps {
  /** With these a press chooses a chat, and doesn't open it. */
  selectedChats?: readonly Chat[];
  onSelect?(change: (chats: readonly Chat[]) => readonly Chat[]): void;
  /** Gets a chat that is chosen as soon as the server has made it; nothing when that fails. */
  onAwait?(chat: Promise<Chat | undefined>): void;
}

const without = (chats: readonly Chat[], { _id }: Chat) => chats.filter((chat) => chat._id !== _id);

export function ChatList({ selectedChats, onSelect, onAwait }: ChatListProps) {
  const { auth, broadcasts, callControl, feature, service } = useShell();
  const { chats, activeChat } = useService(createChatService);
  const t = useTexts();
  const { records: contacts, retry } = useContacts();
  useRetry(contacts === 'failed' ? retry : undefined);
  const [search, setSearch] = useState('');
  // "Now" is soon over.
  useNow(SELDOM);
  const all = useValue(chats.list);
  const status = useValue(chats.status);
  const isSelected = ({ _id }: Chat) => selectedChats?.some((chat) => chat._id === _id);
  const viewer = {
    me: auth.getCurrentUser()._id,
    activeChat: useValue(activeChat),
    search,
    isSelected,
  };
  const shown = listed(all, viewer, t);
  const mayStart = !selectedChats && callControl.getCallID() === '';

  useEffect(() => {
    const life = new AbortController();
    const follow = () => activeChat.get() === null && chats.refresh();
    broadcasts.on('chat:message', follow, life);
    broadcasts.on('chat:message:update', follow, life);
    broadcasts.on('chat:message:server:received', follow, life);
    chats.refresh();
    // A person who looks at the list is about to open a chat.
    void loadChatDialog();
    return () => life.abort();
  }, [activeChat, broadcasts, chats]);

  function press(chat: Chat) {
    if (!selectedChats) return void service(createChatDialogs).openChatDialog(chat);
    onSelect?.((chosen) => (isSelected(chat) ? without(chosen, chat) : [...chosen, chat]));
  }

  async function choose(contact: ContactRecord) {
    setSearch('');
    if (!selectedChats) return service(createChatDialogs).openChatWith(contact);
    // A failure has been told.
    const made = service(createChatActions)
      .getDirectChatWithPartner(contact)
      .catch(() => undefined);
    onAwait?.(made);
    const chat = await made;
    if (chat) onSelect?.((chosen) => [...without(chosen, chat), chat]);
  }

  const newChat = mayStart && (
    <button
      type="button"
      className="button is-primary"
      title={t('directive.contact.list.new.chat.tooltip')}
      onClick={() => feature.open('contacts', { selectMode: true, selectType: 'chat' }, false)}
    >
      <Icon name="add" />
      {t('directive.contact.list.new.chat')}
    </button>
  );

  if (all.length === 0 && status !== 'ready') {
    return status === 'loading' ? (
      <ListNotice text={t('general.label.loading')} />
    ) : (
      <ListNotice icon="cloud_off" text={t('directive.chat.list.failed')} onRetry={chats.refresh} />
    );
  }
  if (!selectedChats && listed(all, { ...viewer, search: '' }, t).length === 0) {
    return (
      <div className="chat-list is-empty">
        <ListNotice icon="add_comment" text={t('directive.chat.list.noChats')} />
        {newChat}
      </div>
    );
  }
  return (
    <div className="chat-list">
      <header>
        <SearchBar value={search} onChange={setSearch} placeholder={t('directive.searchbar.placeholder')} />
        {newChat}
      </header>
      {Array.isArray(contacts) && (
        <ContactOffers
          contacts={contacts}
          search={search}
          icon="add_comment"
          onChoose={(contact) => void choose(contact)}
        />
      )}
      {shown.length === 0 &&
        (search ? (
          <ListNotice icon="search_off" text={t('directive.chat.list.noMatch')} />
        ) : (
          <ListNotice icon="search" text={t('dialog.filemanager.shareFile.label.searchForNames')} />
        ))}
      <ul className="chat-rows">
        {shown.map((chat) => (
          <ChatRow key={chat._id} chat={chat} isSelected={isSelected(chat)} onPress={() => press(chat)} />
        ))}
      </ul>
    </div>
  );
}
