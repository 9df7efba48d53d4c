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
  const { getTranslation } = useWidgets().translationService;
  const { title, description, tags, lessons } = course;
  const [picture] = course.avatar;
  const current = lessons.findIndex(({ lessonRef }) => lessonRef._id === currentInstruction);
  const written = { lang: localeOf(locale), dir: 'auto' };
  return (
    <div className="training-start">
      <h1 {...written} className="training-start-title-text">
        {title[locale] || getTranslation(title)}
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
      {description[locale] && (
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- on phones the keys scroll it
        <p {...written} className="training-font-description-text" tabIndex={0} vuzix-focus="true">
          {description[locale]}
        </p>
      )}
      {lessons.length === 0 && <ListNotice icon="school" text={t('training.run.noLessons')} />}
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
    </div>
  );
}
