import { useState, type KeyboardEvent, type MouseEvent, type SyntheticEvent } from 'react';

import type { HistoryEntry } from '../../../../protocol/conference.ts';
import { encodeChatText } from '../../../../shared/texts/chatText.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { BadgeIconButton } from '../controls/BadgeIconButton.tsx';
import { createUnconfirmed } from '../unconfirmed.ts';
import { ChatInput } from './ChatInput.tsx';
import { ConferenceChatDivider, ConferenceChatEntry } from './ConferenceChatEntry.tsx';
import { EntryMenu } from './EntryMenu.tsx';
import { stepFocus } from './focus.ts';
import { chatLines, isChat, keyOf } from './rules.ts';
import { useReading } from './useReading.ts';

import '../controls/sidePanel.css';
import './chat.css';

/** Shows the messages of the server's history, and below them this member's messages that aren't in it yet. */
export default function ConferenceChat() {
  const { sendConferenceAction } = useService(createConference);
  const { messages } = useService(createUnconfirmed);
  const { isMobile } = useKit();
  const t = useTexts();
  const { call, currentParticipant } = useWidgetsState(conferenceSlice.of);
  const { history, activeArea, type } = call;
  const { id: ownId, name } = currentParticipant;
  const unsent = useValue(messages);
  const sending = unsent.map(({ id, message, timestamp }): HistoryEntry => ({
    id,
    user: { id: ownId, name },
    action: { name: 'chat', params: { message }, timestamp },
  }));
  const { area, isAway, badge, scrollToEnd, onScroll } = useReading(history.filter(isChat).length, (count) =>
    sendConferenceAction({
      name: 'update_persistences',
      params: { lastSeenChatMessage: count },
      destination: 'me',
    }),
  );
  const [menu, setMenu] = useState<{ id: string; left: number; top: number }>();

  const members = new Map(activeArea.participants.map((member) => [member.id, member]));
  const isOwn = ({ user }: HistoryEntry) => user.id === ownId;
  const withMenu = (id?: string) =>
    history.find((entry) => entry.id === id && (isOwn(entry) || !entry.isHidden));
  const menuEntry = menu && withMenu(menu.id);

  function send(text: string) {
    // By its id a server can tell a message that it gets twice.
    const params = { message: encodeChatText(text), id: uuid() };
    sendConferenceAction({ name: 'chat', params, destination: 'me' });
    scrollToEnd();
  }

  function openMenu(event: SyntheticEvent, { x, y }: { x: number; y: number }) {
    const bubble =
      event.target instanceof Element && event.target.closest('.chat-entry')?.querySelector('article');
    if (!bubble) return;
    event.preventDefault();
    const entry = withMenu(bubble.dataset.entry);
    if (entry) setMenu({ id: entry.id, left: x + 2, top: y - 6 });
  }

  const point = (event: MouseEvent) => openMenu(event, { x: event.clientX, y: event.clientY });

  function pressKey(event: KeyboardEvent) {
    const { key, target } = event;
    if (key === 'Enter' && target instanceof Element && target.matches('article')) {
      const { left, bottom } = target.getBoundingClientRect();
      openMenu(event, { x: left, y: bottom });
    }
    stepFocus(event, 'article', { ArrowUp: -1, ArrowDown: 1 }, -1);
  }

  return (
    <div className="conference-chat conference-panel">
      <div className="chat-wrapper">
        {/* oxlint-disable jsx-a11y/no-noninteractive-element-interactions, jsx-a11y/no-noninteractive-tabindex -- it scrolls, and listens for all its messages */}
        <div
          ref={area}
          className="chat-entries conference-panel-content"
          role="log"
          aria-label={t('conference.chat')}
          tabIndex={0}
          onScroll={onScroll}
          onContextMenu={point}
          onClick={isMobile ? point : undefined}
          onKeyDown={pressKey}
        >
          <div>
            {chatLines([...history, ...sending]).map(({ entry, isGrouped }) => {
              if (!isChat(entry)) return <ConferenceChatDivider key={entry.id} entry={entry} />;
              const sender = isGrouped ? undefined : members.get(entry.user.id);
              return (
                <ConferenceChatEntry
                  key={keyOf(entry)}
                  entry={entry}
                  isSending={sending.includes(entry)}
                  isRefused={unsent.find(({ id }) => id === entry.id)?.isRefused}
                  isGrouped={isGrouped}
                  isOwn={isOwn(entry)}
                  skills={sender?.skills}
                  color={sender?.live.metadata.color}
                  callType={type}
                />
              );
            })}
          </div>
          <div className="anchor" />
        </div>
        {isAway && (
          <BadgeIconButton
            icon="keyboard_double_arrow_down"
            size="small"
            ariaLabel="arrow_down"
            badgeNumber={badge}
            badgeAnchorOrigin={{ vertical: 'top', horizontal: 'left' }}
            onClick={scrollToEnd}
          />
        )}
      </div>
      <ChatInput callID={call.callID} onSend={send} />
      {menuEntry && (
        <EntryMenu
          entry={menuEntry}
          isOwn={isOwn(menuEntry)}
          position={menu}
          onClose={() => setMenu(undefined)}
        />
      )}
    </div>
  );
}
