import { useTexts, useWidgetsState } from '../../../../app/useWidgets.ts';
import { viewSlice } from '../../dashboard/viewSlice.ts';
import { useEditedLinks } from '../useTrainingEditor.ts';
import { circleThrough } from './chain.ts';
import { useCircleText } from './useCircleText.ts';

/** Why the server refuses the course: somebody may have made another one build on it meanwhile. */
export function RefusalReason() {
  const t = useTexts();
  const edited = useEditedLinks();
  const courses = useWidgetsState((state) => viewSlice.of(state).courses);
  const circleText = useCircleText(circleThrough(edited, courses));
  return circleText ?? t('training.editor.trainingForm.popup.info.serverError');
}
