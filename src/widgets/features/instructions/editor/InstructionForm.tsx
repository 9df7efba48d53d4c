import { useState } from 'react';

import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../ui/dialogs/DialogWindow.tsx';
import { AvatarDropzone } from '../../../../ui/files/AvatarDropzone.tsx';
import { IconButton } from '../../../../ui/IconButton.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { StyledTextField } from '../../../../ui/StyledTextField.tsx';
import { useWindowSize } from '../../../../ui/useWindowSize.ts';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { TeamContactsList } from '../../contacts/TeamContactsList.tsx';
import { CheckField } from '../../editing/CheckField.tsx';
import { LocalizationBar } from '../../editing/LocalizationBar.tsx';
import { useEditor, useEditorActions, useUploadTarget } from './useEditor.ts';

import './instructionForm.css';

const FORM = 'instructions.editor.instructionForm';
const TITLE_IMAGE_TYPES = ['image/jpeg', 'image/png'];

/** All of an instruction but its steps. */
export function InstructionForm() {
  const { changeLocalization } = useEditorActions();
  const languages = useEditor(({ currentLocale, instruction: { locales, localesInEdit } }) => ({
    currentLocale,
    locales,
    localesInEdit,
  }));
  return (
    <div className="instruction-form">
      <div className="instruction-form-fields">
        <LocalizationBar {...languages} onChange={changeLocalization} />
        <InstructionAvatarDropzone />
        <Texts />
        <Options />
      </div>
      <div className="instruction-form-sharing">
        <Sharing />
      </div>
    </div>
  );
}

function InstructionAvatarDropzone() {
  const { changeAvatar } = useEditorActions();
  const t = useTexts();
  const { notify } = useKit();
  const avatar = useEditor(({ instruction }) => instruction.avatar[0]);

  async function clear() {
    if (avatar && !(await changeAvatar(avatar))) notify(t('general.label.error'), 'error');
  }

  return (
    <AvatarDropzone
      {...useUploadTarget()}
      wantedMimeTypes={TITLE_IMAGE_TYPES}
      height={200}
      showsOriginal
      inputLabel={t(`${FORM}.input.avatar.label`)}
      avatar={avatar}
      onAdd={changeAvatar}
      onRemove={clear}
    />
  );
}

function Texts() {
  const { changeTitle, changeDescription } = useEditorActions();
  const t = useTexts();
  const title = useEditor(({ instruction, currentLocale }) => instruction.title[currentLocale] ?? '');
  const description = useEditor(
    ({ instruction, currentLocale }) => instruction.description[currentLocale] ?? '',
  );
  return (
    <>
      <StyledTextField
        label={t(`${FORM}.input.title.label`)}
        value={title}
        onChange={({ target }) => changeTitle(target.value)}
      />
      <StyledTextField
        label={t(`${FORM}.input.description.label`)}
        multiline
        rows={3}
        value={description}
        onChange={({ target }) => changeDescription(target.value)}
      />
    </>
  );
}

function Options() {
  const { changeVoiceControl, changeFinalized } = useEditorActions();
  const t = useTexts();
  const voiceControl = useEditor(({ instruction }) => instruction.voiceControl);
  const finalized = useEditor(({ instruction }) => instruction.finalized);
  const [isExplained, setExplained] = useState(false);
  const { width } = useWindowSize();
  const title = t(`${FORM}.finalized.info.title`);
  const close = () => setExplained(false);

  return (
    <div>
      {Boolean(window.speechSynthesis) && (
        <CheckField
          label={t(`${FORM}.input.voice.label`)}
          checked={voiceControl}
          onChange={changeVoiceControl}
        />
      )}
      <div className="instruction-form-finalized">
        <CheckField
          label={t(`${FORM}.input.finalized.label`)}
          checked={finalized}
          onChange={changeFinalized}
        />
        <IconButton icon="info" label={title} onClick={() => setExplained(true)} />
      </div>
      <DialogWindow id="presentation-modal" open={isExplained} fullScreen={width < 431} onClose={close}>
        <DialogFrame title={title} onClose={close}>
          <p>{t(`${FORM}.finalized.info.content`)}</p>
        </DialogFrame>
      </DialogWindow>
    </div>
  );
}

function Sharing() {
  const { mode, changeSharedWith } = useEditorActions();
  const t = useTexts();
  const me = useWidgetsState(({ user }) => user.me.user?._id);
  const isCreator = useEditor(({ creator }) => mode === 'create' || creator === me);
  const selected = useEditor(({ instruction }) => instruction.sharedWithUsers);
  return (
    <TeamContactsList
      header={t(`${FORM}.text.usersInput`)}
      height={560}
      selected={selected}
      disabled={!isCreator}
      onChange={changeSharedWith}
    />
  );
}
