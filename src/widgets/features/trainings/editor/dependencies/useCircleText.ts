import { useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { viewSlice } from '../../dashboard/viewSlice.ts';

/** Names the course that has to go from what the edited one builds on, because it closes a circle. */
export function useCircleText(id: string | undefined): string | undefined {
  const t = useTexts();
  const { getTranslation } = useWidgets().translationService;
  const title = useWidgetsState((state) => viewSlice.of(state).courses.find(({ _id }) => _id === id)?.title);
  return title && `${t('training.editor.dependencyList.selection.cycleError')} ${getTranslation(title)}`;
}
