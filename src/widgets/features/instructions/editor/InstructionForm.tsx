import { StyledTextField } from '../../../../ui/StyledTextField.tsx';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { TeamContactsList } from '../../contacts/TeamContactsList.tsx';
import { CheckField } from '../../editing/CheckField.tsx';
import { InfoButton } from '../../editing/InfoButton.tsx';
import { LocalizationBar } from '../../editing/LocalizationBar.tsx';
import { TitleImage } from '../../editing/TitleImage.tsx';
import { OF_AN_INSTRUCTION, useEditor, useEditorActions } from './useEditor.ts';

import './instructionForm.css';

const FORM = 'instructions.editor.instructionForm';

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
  return (
    <TitleImage
      avatar={useEditor(({ instruction }) => instruction.avatar[0])}
      label={t(`${FORM}.input.avatar.label`)}
      additionalMetadata={OF_AN_INSTRUCTION}
      onChange={changeAvatar}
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
        <InfoButton title={t(`${FORM}.finalized.info.title`)} content={t(`${FORM}.finalized.info.content`)} />
      </div>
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
