import type { HistoryEntry } from '../../../../protocol/conference.ts';
import { copyText } from '../../../../shared/copyText.ts';
import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { decodeChatText } from '../../../../shared/texts/chatText.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { MenuEntry, PanelMenu } from '../controls/PanelMenu.tsx';

interface EntryMenuProps {
  entry: HistoryEntry;
  isOwn: boolean;
  position: { left: number; top: number };
  onClose(): void;
}

export function EntryMenu({ entry, isOwn, position, onClose }: EntryMenuProps) {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const { call, currentParticipant } = useWidgetsState(conferenceSlice.of);

  function copy() {
    copyText(decodeChatText(entry.action.params.message)).catch(() => {});
    onClose();
  }

  function ask(name: 'hide_history_entry' | 'show_history_entry') {
    const owner = call.activeArea.participants.find(({ id }) => id === entry.user.id);
    if (owner && hasPermission(name, currentParticipant, owner)) {
      sendConferenceAction({ name, params: { id: entry.id }, destination: owner.id });
    }
    onClose();
  }

  return (
    <Themed>
      <PanelMenu
        label={t('conference.participants.menu')}
        open
        anchorReference="anchorPosition"
        anchorPosition={position}
        onClose={onClose}
        onContextMenu={(event) => {
          event.preventDefault();
          onClose();
        }}
      >
        {!entry.isHidden && (
          <MenuEntry icon="content_copy" onClick={copy}>
            {t('conference.chat.copy')}
          </MenuEntry>
        )}
        {isOwn && !entry.isHidden && (
          <MenuEntry icon="delete" onClick={() => ask('hide_history_entry')}>
            {t('conference.chat.delete')}
          </MenuEntry>
        )}
        {isOwn && entry.isHidden && (
          <MenuEntry icon="restore" onClick={() => ask('show_history_entry')}>
            {t('conference.chat.restore')}
          </MenuEntry>
        )}
      </PanelMenu>
    </Themed>
  );
}
