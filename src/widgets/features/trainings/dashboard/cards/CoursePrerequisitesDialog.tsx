import type { Course } from '../../../../../protocol/training.ts';
import { DialogFrame } from '../../../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../../../ui/dialogs/DialogWindow.tsx';
import { useWindowSize } from '../../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../../ui/icons/Icon.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../../app/useWidgets.ts';
import { publishedTexts } from '../../../listing/publishedTexts.ts';
import { viewSlice } from '../viewSlice.ts';
import { bylineOf, type CourseProgress } from './cardRules.ts';
import { CourseStartButton } from './CourseStartButton.tsx';

import './prerequisites.css';

interface CoursePrerequisitesDialogProps {
  course: Course;
  /** The progress of the person, where they can start the courses from here. */
  progress?: CourseProgress;
  busyIds: string[];
  onStart(course: string, readOnly: boolean): void;
  onClose(): void;
}

/** The courses that come before another, with the way into each. */
export function CoursePrerequisitesDialog(props: CoursePrerequisitesDialogProps) {
  const { course, progress, busyIds, onStart, onClose } = props;
  const t = useTexts();
  const { getTranslation, dateToString } = useWidgets().translationService;
  const { courses, optionalDependencies } = useWidgetsState(viewSlice.of);
  const isNarrow = useWindowSize().width < 401;
  const dependencies = course.dependencies ?? [];
  const known = dependencies.flatMap((id) => courses.find(({ _id }) => _id === id) ?? []);
  // Optional ones that the person doesn't have keep nobody from starting.
  const isBound = known.length > 0 || dependencies.some((id) => !optionalDependencies.includes(id));
  const content = isBound ? 'contentWithDependencies' : 'contentWithoutDependencies';

  return (
    <DialogWindow fullScreen={isNarrow} onClose={onClose}>
      <DialogFrame title={t('training.view.card.dependencies.requirements')} onClose={onClose}>
        <p className="prerequisites-text">{t(`training.view.card.dependencies.${content}`)}</p>
        <ul className="prerequisites">
          {known.map((needed) => {
            const isFinished = progress?.stateIn(needed._id) === 'Finished';
            return (
              <li key={needed._id}>
                {progress && (
                  <Icon
                    name={isFinished ? 'check' : 'close'}
                    className={isFinished ? 'is-finished' : 'is-open'}
                    label={t(`training.dashboard.chart.data.${isFinished ? 'finished' : 'pending'}`)}
                  />
                )}
                <div>
                  <strong>{getTranslation(publishedTexts(needed.title, needed.locales))}</strong>
                  <small>{bylineOf(needed, dateToString)}</small>
                </div>
                {progress && (
                  <CourseStartButton
                    course={needed._id}
                    progress={progress}
                    isBusy={busyIds.includes(needed._id)}
                    onStart={onStart}
                  />
                )}
              </li>
            );
          })}
        </ul>
      </DialogFrame>
    </DialogWindow>
  );
}
