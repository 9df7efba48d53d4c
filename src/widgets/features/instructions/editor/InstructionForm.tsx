import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import type { WidgetsState } from '../../../app/store/store.ts';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { TeamContactsList } from '../../contacts/TeamContactsList.tsx';
import { InfoButton } from '../../editing/InfoButton.tsx';
import { RecordHead } from '../../editing/RecordHead.tsx';
import { editorSlice } from './editorSlice.ts';
import { OF_AN_INSTRUCTION, useEditor, useEditorActions } from './useEditor.ts';

import './instructionForm.css';

const FORM = 'instructions.editor.instructionForm';

const headOf = (state: WidgetsState) => {
  const { instruction: record, currentLocale } = editorSlice.of(state);
  return { record, currentLocale };
};

/** All of an instruction but its steps. */
export function InstructionForm() {
  const t = useTexts();
  return (
    <div className="instruction-form">
      <div className="instruction-form-fields">
        <RecordHead
          select={headOf}
          labels={{
            avatar: t(`${FORM}.input.avatar.label`),
            title: t(`${FORM}.input.title.label`),
            description: t(`${FORM}.input.description.label`),
          }}
          additionalMetadata={OF_AN_INSTRUCTION}
          actions={useEditorActions()}
        />
        <Options />
      </div>
      <div className="instruction-form-sharing">
        <Sharing />
      </div>
    </div>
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
        <CheckLine
          label={t(`${FORM}.input.voice.label`)}
          checked={voiceControl}
          onChange={changeVoiceControl}
        />
      )}
      <div className="instruction-form-finalized">
        <CheckLine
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
      unknownUsers={useEditor(({ unknownUsers }) => unknownUsers)}
      disabled={!isCreator}
      onChange={changeSharedWith}
    />
  );
}
