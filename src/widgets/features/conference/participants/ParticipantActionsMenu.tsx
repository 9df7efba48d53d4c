import { useState } from 'react';

import type { Participant, SentAction } from '../../../../protocol/conference.ts';
import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { MenuEntry, PanelMenu } from '../controls/PanelMenu.tsx';
import { memberName } from '../memberName.ts';
import { RemoteSettingsDialog } from './RemoteSettingsDialog.tsx';
import { roleText } from './roles.ts';
import type { MenuOffer } from './rules.ts';

interface ParticipantActionsMenuProps {
  user: Participant;
  offer: MenuOffer;
  callType?: string;
}

/** What a member can do to another, with the two dialogs that it leads to. */
export function ParticipantActionsMenu({ user, offer, callType }: ParticipantActionsMenuProps) {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const known = useWidgetsState((state) => conferenceSlice.of(state).cache.remoteaccess[user.id]);
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [dialog, setDialog] = useState<'settings' | 'removal' | null>(null);
  const destination = [user.id];
  const closeDialog = () => setDialog(null);

  function choose(action: SentAction) {
    sendConferenceAction(action);
    setAnchor(null);
  }

  function openSettings() {
    // Asking for the quality needs no consent, but its answer would replace the devices.
    choose({
      name: known?.hasAccess ? 'request_remoteaccess' : 'request_remotequality',
      params: {},
      destination,
    });
    setDialog('settings');
  }

  function remove() {
    choose({ name: 'kick', params: { ids: [user.id] }, destination });
    closeDialog();
  }

  return (
    <div className="active-area-menu-button">
      <IconButton
        icon="more_vert"
        label={t('conference.participants.menu')}
        aria-haspopup="menu"
        aria-expanded={Boolean(anchor)}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      />
      <PanelMenu
        label={t('conference.participants.menu')}
        id="customized-menu"
        className="active-area-tile-menu"
        anchorEl={anchor}
        open={Boolean(anchor)}
        onClose={() => setAnchor(null)}
      >
        {offer.roles.map((role) => (
          <MenuEntry
            key={role}
            id={`${user.id}_promote_to_${role}`}
            icon="swap_horiz"
            aria-label={t('conference.participants.menu.promote-to', {
              '{{role}}': roleText(t, role, callType),
            })}
            onClick={() => choose({ name: 'moderate_participant_role', params: { role }, destination })}
          >
            <PromotionText role={roleText(t, role, callType)} />
          </MenuEntry>
        ))}
        {offer.settings && (
          <MenuEntry id={`${user.id}_request_remoteacceas`} icon="settings" onClick={openSettings}>
            {t('conference.participants.menu.remote-settings')}
          </MenuEntry>
        )}
        {offer.remove && (
          <MenuEntry
            id={`${user.id}_remove_participant`}
            icon="person_remove"
            onClick={() => setDialog('removal')}
          >
            {t('conference.participants.menu.remove-participant')}
          </MenuEntry>
        )}
        {offer.mute && (
          <MenuEntry
            id={`${user.id}_mute_participant`}
            icon="mic_off"
            onClick={() => choose({ name: 'mute_session', params: { type: 'audio' }, destination })}
          >
            {t('conference.participants.menu.mute-participant')}
          </MenuEntry>
        )}
      </PanelMenu>
      <ConfirmationDialog
        open={dialog === 'removal'}
        title={t('conference.participants.menu.remove-participant.warning-popup.title')}
        content={t('conference.participants.menu.remove-participant.warning-popup.content', {
          '{{user}}': memberName(t, user.name),
        })}
        primaryAction={{
          title: t('conference.participants.menu.remove-participant.warning-popup.agree'),
          variant: 'contained',
          isFinal: true,
          onClick: remove,
        }}
        secondaryAction={{
          title: t('conference.participants.menu.remove-participant.warning-popup.disagree'),
          onClick: closeDialog,
        }}
        onClose={closeDialog}
      />
      <RemoteSettingsDialog user={user} known={known} open={dialog === 'settings'} onClose={closeDialog} />
    </div>
  );
}

/** The role stands out, wherever the language puts it. */
function PromotionText({ role }: { role: string }) {
  const [before, after] = useTexts()('conference.participants.menu.promote-to').split('{{role}}');
  return (
    <span className="promote-action-text-container">
      {before && <span>{before}</span>}
      <span className="color-primary-light">{role}</span>
      {after && <span>{after}</span>}
    </span>
  );
}
