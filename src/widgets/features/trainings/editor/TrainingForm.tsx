import { CheckLine } from '../../../../ui/inputs/CheckLine.tsx';
import { TagInput } from '../../../../ui/inputs/TagInput.tsx';
import type { WidgetsState } from '../../../app/store/store.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { TeamContactsList } from '../../contacts/TeamContactsList.tsx';
import { InfoButton } from '../../editing/InfoButton.tsx';
import { RecordHead } from '../../editing/RecordHead.tsx';
import { trainingEditorSlice } from './editorSlice.ts';
import { PassRateSlider } from './PassRateSlider.tsx';
import { useTrainingActions, useTrainingEditor } from './useTrainingEditor.ts';

const FORM = 'training.editor.trainingForm';
const OF_A_COURSE = { trainingId: null };

const headOf = (state: WidgetsState) => {
  const { course: record, currentLocale } = trainingEditorSlice.of(state);
  return { record, currentLocale };
};

/** All of a course but its lessons and what it builds on. */
export function TrainingForm() {
  const t = useTexts();
  return (
    <div className="training-form">
      <div className="training-form-left">
        <RecordHead
          select={headOf}
          labels={{
            avatar: t(`${FORM}.input.avatar.label`),
            title: t(`${FORM}.input.title.trainingLabel`),
            description: t(`${FORM}.input.description.trainingLabel`),
          }}
          additionalMetadata={OF_A_COURSE}
          actions={useTrainingActions()}
        />
        <Options />
        <Tags />
      </div>
      <div className="training-form-right">
        <Assignments />
      </div>
    </div>
  );
}

function Options() {
  const actions = useTrainingActions();
  const t = useTexts();
  const passRate = useTrainingEditor(({ course }) => course.passInPercent);
  const boxes = {
    optionalDependency: {
      checked: useTrainingEditor(({ course }) => course.optionalDependency),
      onChange: actions.updateOptionalDependency,
    },
    finalized: {
      checked: useTrainingEditor(({ course }) => course.finalized),
      onChange: actions.changeFinalized,
    },
  };
  return (
    <div className="training-form-options">
      <PassRateSlider
        passRate={passRate}
        onActivate={(checked) => actions.changeActivPassInPercent({ checked })}
        onChange={(value) => actions.changePercent({ value })}
      />
      {(['optionalDependency', 'finalized'] as const).map((name) => (
        <div key={name} className="training-form-option">
          <CheckLine label={t(`${FORM}.${name}.label`)} {...boxes[name]} />
          <InfoButton title={t(`${FORM}.${name}.info.title`)} content={t(`${FORM}.${name}.info.content`)} />
        </div>
      ))}
    </div>
  );
}

function Tags() {
  const { addTags } = useTrainingActions();
  const t = useTexts();
  return (
    <div className="training-form-tags">
      <h2>{t(`${FORM}.tag`)}</h2>
      <TagInput value={useTrainingEditor(({ course }) => course.tags)} onChange={addTags} />
    </div>
  );
}

function Assignments() {
  const { changeSharedWith } = useTrainingActions();
  const t = useTexts();
  return (
    <TeamContactsList
      header={t(`${FORM}.text.usersInput`)}
      height={560}
      selected={useTrainingEditor(({ course }) => course.sharedWithUsers)}
      disabledUsers={useTrainingEditor(({ course }) => course.unknownUsers)}
      onChange={changeSharedWith}
    />
  );
}
