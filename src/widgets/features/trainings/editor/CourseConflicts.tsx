import type { Lesson, PassRate } from '../../../../protocol/training.ts';
import { useWidgets } from '../../../app/useWidgets.ts';
import { FieldConflicts, type Contested } from '../../editing/FieldConflicts.tsx';
import { useTrainingEditor } from './useTrainingEditor.ts';

const FORM = 'training.editor.trainingForm';

const NAMES = {
  avatar: 'reusable.editor.image',
  title: `${FORM}.input.title.trainingLabel`,
  description: `${FORM}.input.description.trainingLabel`,
  optionalDependency: `${FORM}.optionalDependency.label`,
  finalized: `${FORM}.finalized.label`,
  passInPercent: 'training.editor.slider.passRate',
  'lessons.passInPercent': 'training.editor.slider.passRate',
} as const;

const percentOf = ({ active, percent }: PassRate) => active && `${percent}%`;

export function CourseConflicts(contested: Contested) {
  const { getTranslation } = useWidgets().translationService;
  const offer = useTrainingEditor((editor) => editor.lessons);
  const titleOf = (id: string | null) => getTranslation(offer.find(({ _id }) => _id === id)?.title ?? {});
  return (
    <FieldConflicts
      {...contested}
      names={NAMES}
      titleOf={titleOf}
      drawings={{
        passInPercent: percentOf,
        'lessons.passInPercent': percentOf,
        lessons: ({ lessonRef, passInPercent }: Lesson) =>
          `${titleOf(lessonRef)} ${percentOf(passInPercent) || ''}`,
      }}
    />
  );
}
