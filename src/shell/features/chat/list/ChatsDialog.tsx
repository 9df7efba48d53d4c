import { useEffect, useState, type ReactNode } from 'react';

import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import type { Chat } from '../rules.ts';
import { ChatList } from './ChatList.tsx';

function Frame({ cancel, actions, children }: { cancel(): void; actions?: ReactNode; children: ReactNode }) {
  const { broadcasts } = useShell();
  const t = useTexts();
  useEffect(() => broadcasts.on('callControl:callEstablished', () => cancel()), [broadcasts, cancel]);
  return (
    <DialogFrame
      title={t('dialog.chat.title')}
      className="chat-list-dialog"
      actions={actions}
      onClose={cancel}
    >
      {children}
    </DialogFrame>
  );
}

/** The chats during a call, whose page must stay. */
export default function ChatsDialog({ cancel }: DialogProps) {
  return (
    <Frame cancel={cancel}>
      <ChatList />
    </Frame>
  );
}

export function ChooseChatsDialog({ close, cancel }: DialogProps<object, readonly Chat[]>) {
  const [selectedChats, select] = useState<readonly Chat[]>([]);
  const [awaited] = useState(() => new Set<Promise<Chat | undefined>>());
  const wait = (chat: Promise<Chat | undefined>) => {
    awaited.add(chat);
    void chat.then(() => awaited.delete(chat));
  };
  const save = async () => {
    const late = await Promise.all(awaited);
    const all = [...selectedChats, ...late.filter((chat) => chat !== undefined)];
    return [...new Map(all.map((chat) => [chat._id, chat])).values()];
  };
  const actions = <SaveActions onSave={() => close(save())} onCancel={cancel} />;
  return (
    <Frame cancel={cancel} actions={actions}>
      <ChatList selectedChats={selectedChats} onSelect={select} onAwait={wait} />
    </Frame>
  );
}
