import { useCallback, useMemo } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { FullscreenLoader } from '../../../../ui/notices/Loader.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { isFeatureEnabled } from '../../../app/user/userSlice.ts';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { EditorFrame } from '../../editing/EditorFrame.tsx';
import { useVisit } from '../../editing/useVisit.ts';
import { CourseConflicts } from './CourseConflicts.tsx';
import { RefusalReason } from './dependencies/RefusalReason.tsx';
import { TrainingDependencyList } from './dependencies/TrainingDependencyList.tsx';
import { createTrainingEditorActions } from './editorActions.ts';
import { trainingEditorSlice } from './editorSlice.ts';
import { LessonCardList } from './lessons/LessonCardList.tsx';
import { LessonSelection } from './lessons/LessonSelection.tsx';
import { TrainingForm } from './TrainingForm.tsx';
import { TrainingActionsContext } from './useTrainingEditor.ts';

import './trainingEditor.css';

const DISCLAIMER = 'training.editor.dependencyDisclaimer';

/** Writes a new course, or changes the one whose lock the dashboard has acquired. */
export default function TrainingEditor({ params: { id } }: ScreenProps) {
  const widgets = useWidgets();
  const t = useTexts();
  const actions = useMemo(() => createTrainingEditorActions(widgets, id), [widgets, id]);
  const isReady = useValue(actions.isReady);
  const { mode, steps } = actions;
  const stored = useWidgetsState((state) => trainingEditorSlice.of(state).originalTraining);
  const title = widgets.translationService.getTranslation(stored?.title ?? {});
  // The server refuses them, so nothing that they write here could be kept.
  const isRefused = useWidgetsState(
    ({ user: { me }, features }) =>
      me.user !== null && me.user.role !== 'expert' && !isFeatureEnabled(features, 'TRAINING_CARE'),
  );
  const open = useCallback(() => (isRefused ? steps.leave() : actions.open()), [actions, isRefused, steps]);
  useVisit({ open, visit: actions.visit });

  if (isRefused || !isReady) return <FullscreenLoader />;
  const agreeText = t(`${DISCLAIMER}.agree.${mode}`);
  return (
    <Themed>
      <TrainingActionsContext value={actions}>
        <EditorFrame
          mode={mode}
          steps={steps}
          visit={actions.visit}
          texts={{
            inProgress: 'training.editor.trainingForm.popup.warning.content',
            reason: <RefusalReason />,
            hasYesAndNo: true,
            concernsOthers: {
              title: t(`${DISCLAIMER}.title`),
              content: t(`${DISCLAIMER}.content`, { '${0}': agreeText }),
              agreeText,
            },
          }}
          Conflicts={CourseConflicts}
        >
          <div className="training-heading">
            <h1>{title || t('training.editor.trainingForm.text.defaultTrainingTitle')}</h1>
          </div>
          <TrainingForm />
          <LessonSelection />
          <LessonCardList />
          <TrainingDependencyList />
        </EditorFrame>
      </TrainingActionsContext>
    </Themed>
  );
}
