import { useEffect } from 'react';

import { StartLoader } from '../../../components/StartLoader.tsx';
import { useAccess } from '../../../components/useAccess.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { ChatList } from './ChatList.tsx';

/** The page of the chats. When the team loses the feature, the contacts open. */
export default function ChatPage() {
  const t = useTexts();
  const feature = useAccess();
  const isAccessable = feature.getFeature('CHAT').isAccessable();

  useEffect(() => {
    if (!isAccessable) feature.open('CONTACTS', {}, false);
  }, [feature, isAccessable]);

  return (
    <div className="chat-page">
      <h1 className="visually-hidden">{t('feature.title.chat')}</h1>
      {isAccessable ? <ChatList /> : <StartLoader />}
    </div>
  );
}
