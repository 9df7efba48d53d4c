import { useState } from 'react';

import type { Party } from '../../../../protocol/connection.ts';
import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { DialogButton } from '../../../../ui/dialogs/DialogButton.tsx';
import { Choice } from '../../../../ui/inputs/Choice.tsx';
import { useService, useTexts } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import type { RemoteAccess } from '../conferenceSlice.ts';
import { memberName } from '../memberName.ts';
import {
  camerasOf,
  changesFor,
  choicesInUse,
  microphonesOf,
  QUALITIES,
  type DeviceOption,
  type RemoteChoices,
} from './remoteSettings.ts';

const nothingKnown: RemoteAccess = {};

const withIds = (options: DeviceOption[], kind: string) =>
  options.map((option) => ({ ...option, id: `${option.value}_${kind}_selection_element` }));

interface RemoteSettingsDialogProps {
  user: Party;
  /** The devices and the quality that the member reported last. */
  known?: RemoteAccess;
  open: boolean;
  onClose(): void;
}

/** Changes another member's quality and, once they have agreed, their camera and microphone. */
export function RemoteSettingsDialog({
  user,
  known = nothingKnown,
  open,
  onClose,
}: RemoteSettingsDialogProps) {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const [draft, setDraft] = useState<{ known: RemoteAccess; chosen: RemoteChoices }>();
  // A newer answer overwrites what is not applied yet.
  const chosen = draft?.known === known ? draft.chosen : choicesInUse(known);
  const choose = (name: keyof RemoteChoices) => (value: string) =>
    setDraft({ known, chosen: { ...chosen, [name]: value } });

  function apply() {
    for (const change of changesFor(known, chosen, user.id, t)) sendConferenceAction(change);
    onClose();
  }

  const cameras = camerasOf(known, t);
  const isCameraListed = cameras.some(({ value }) => value === chosen.camera);
  const qualities = QUALITIES.map((value) => ({
    value,
    text: t(`conference.participants.dialog.quality.option.${value.toLowerCase()}`),
  }));
  const unknownQuality = QUALITIES.includes(chosen.quality)
    ? []
    : [{ value: chosen.quality, text: '', disabled: true }];

  const content = (
    <div className="remote-settings">
      {!known.hasAccess && <p>{t('conference.participants.dialog.quality.text.notAvailable')}</p>}
      <DialogButton
        disabled={known.hasAccess}
        onClick={() =>
          sendConferenceAction({ name: 'request_remoteaccess', params: {}, destination: [user.id] })
        }
      >
        {t('conference.participants.dialog.quality.button.requestPermissions')}
      </DialogButton>
      <Choice
        label={t('conference.participants.dialog.quality.cam-description')}
        options={withIds(cameras, 'camera')}
        value={known.isUsingFacingMode && !isCameraListed ? 'environment' : chosen.camera}
        disabled={!chosen.camera}
        onChange={choose('camera')}
      />
      <Choice
        label={t('conference.participants.dialog.quality.mic-description')}
        options={withIds(microphonesOf(known), 'microphone')}
        value={chosen.microphone}
        disabled={!chosen.microphone}
        onChange={choose('microphone')}
      />
      <Choice
        label={t('conference.participants.dialog.quality.connection-description')}
        options={[...unknownQuality, ...withIds(qualities, 'connection')]}
        value={chosen.quality}
        onChange={choose('quality')}
      />
    </div>
  );

  return (
    <ConfirmationDialog
      className="quality-settings"
      open={open}
      title={`${t('conference.participants.menu.remote-settings')}: ${memberName(t, user.name)}`}
      content={content}
      primaryAction={{
        title: t('conference.participants.dialog.quality.confirm'),
        variant: 'contained',
        onClick: apply,
      }}
      onClose={onClose}
    />
  );
}
