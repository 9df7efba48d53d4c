import Chip from '@mui/material/Chip';

import { localeOf } from '../../../../shared/texts/texts.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { RunPicture } from '../../instructions/run/RunPicture.tsx';
import { LessonListItem } from './LessonListItem.tsx';
import type { TrainingRunner } from './run.ts';
import { trainingRunSlice, type RunningCourse } from './runSlice.ts';

import './trainingStartPage.css';

interface TrainingStartPageProps {
  course: RunningCourse;
  run: TrainingRunner;
  isReview: boolean;
}

/** What the course is about, and its lessons: those that are done, the one that is next, and the others. */
export function TrainingStartPage({ course, run, isReview }: TrainingStartPageProps) {
  const { locale, currentInstruction } = useWidgetsState(trainingRunSlice.of);
  const t = useTexts();
  const { getWritten } = useWidgets().translationService;
  const { tags, lessons } = course;
  const title = getWritten(course.title, locale);
  const description = getWritten(course.description, locale);
  const [picture] = course.avatar;
  const current = lessons.findIndex(({ lessonRef }) => lessonRef._id === currentInstruction);
  return (
    <div className="training-start">
      <h1 lang={localeOf(title.locale)} dir="auto" className="training-start-title-text">
        {title.text}
      </h1>
      {(picture || tags.length > 0) && (
        <div>
          {picture && <RunPicture file={picture} maxHeight="40vh" voiceControlActive={false} />}
          {tags.length > 0 && (
            <ul className="training-tags">
              {tags.map((tag) => (
                <Chip key={tag} component="li" label={tag} />
              ))}
            </ul>
          )}
        </div>
      )}
      {description.text && (
        <p
          lang={localeOf(description.locale)}
          dir="auto"
          className="training-font-description-text"
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- on phones the keys scroll it
          tabIndex={0}
          vuzix-focus="true"
        >
          {description.text}
        </p>
      )}
      {lessons.length === 0 ? (
        <ListNotice icon="school" text={t('training.run.noLessons')} />
      ) : (
        <ol className="training-lessons">
          {lessons.map(({ lessonRef }, index) => (
            <LessonListItem
              key={lessonRef._id}
              instruction={lessonRef}
              position={index + 1}
              state={isReview || index < current ? 'finished' : index === current ? 'current' : 'waiting'}
              onStart={run.start}
              onLook={(language) => run.startReadOnly(language, lessonRef._id)}
            />
          ))}
        </ol>
      )}
    </div>
  );
}
