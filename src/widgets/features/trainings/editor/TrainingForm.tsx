import { TagInput } from '../../../../ui/inputs/TagInput.tsx';
import { StyledTextField } from '../../../../ui/StyledTextField.tsx';
import { useTexts } from '../../../app/useWidgets.ts';
import { TeamContactsList } from '../../contacts/TeamContactsList.tsx';
import { CheckField } from '../../editing/CheckField.tsx';
import { InfoButton } from '../../editing/InfoButton.tsx';
import { LocalizationBar } from '../../editing/LocalizationBar.tsx';
import { TitleImage } from '../../editing/TitleImage.tsx';
import { PassRateSlider } from './PassRateSlider.tsx';
import { useTrainingActions, useTrainingEditor } from './useTrainingEditor.ts';

const FORM = 'training.editor.trainingForm';
const OF_A_COURSE = { trainingId: null };

/** All of a course but its lessons and what it builds on. */
export function TrainingForm() {
  const { changeLocalization } = useTrainingActions();
  const languages = useTrainingEditor(({ currentLocale, course: { locales, localesInEdit } }) => ({
    currentLocale,
    locales,
    localesInEdit,
  }));
  return (
    <div className="training-form">
      <div className="training-form-left">
        <LocalizationBar {...languages} onChange={changeLocalization} />
        <TrainingImage />
        <Texts />
        <Options />
        <Tags />
      </div>
      <div className="training-form-right">
        <Assignments />
      </div>
    </div>
  );
}

function TrainingImage() {
  const { changeAvatar } = useTrainingActions();
  const t = useTexts();
  return (
    <TitleImage
      avatar={useTrainingEditor(({ course }) => course.avatar[0])}
      label={t(`${FORM}.input.avatar.label`)}
      additionalMetadata={OF_A_COURSE}
      onChange={changeAvatar}
    />
  );
}

function Texts() {
  const { changeTitle, changeDescription } = useTrainingActions();
  const t = useTexts();
  const title = useTrainingEditor(({ course, currentLocale }) => course.title[currentLocale] ?? '');
  const description = useTrainingEditor(
    ({ course, currentLocale }) => course.description[currentLocale] ?? '',
  );
  return (
    <>
      <StyledTextField
        label={t(`${FORM}.input.title.trainingLabel`)}
        value={title}
        onChange={({ target }) => changeTitle(target.value)}
      />
      <StyledTextField
        label={t(`${FORM}.input.description.trainingLabel`)}
        multiline
        rows={3}
        value={description}
        onChange={({ target }) => changeDescription(target.value)}
      />
    </>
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
          <CheckField label={t(`${FORM}.${name}.label`)} {...boxes[name]} />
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
