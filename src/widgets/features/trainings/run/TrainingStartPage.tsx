/*
 * Renders the entry page of a course: title, optional picture and tags, description, then the
 * ordered lessons or a notice when there are none. The course arrives as a prop, while the
 * language and the id of the lesson to do next come from the store. That id is turned into a
 * position, and comparing positions gives each list item its state. Starting or looking at a
 * lesson is passed on to the runner.
 */
import Chip from '@mui/material/Chip';
import { useEffect, useRef } from 'react';

import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { RunPicture } from '../../instructions/run/RunPicture.tsx';
import { Written } from '../../instructions/run/Written.tsx';
import { LessonListItem } from './LessonListItem.tsx';
import type { TrainingRunner } from './run.ts';
import { trainingRunSlice, type RunningCourse } from './runSlice.ts';

import './trainingStartPage.css';

interface TrainingStartPageProps {
  course: RunningCourse;
  /**
   * `start` is handed on detached from this object, so it must work without `this`.
   */
  run: TrainingRunner;
  /**
   * Checked before any position, so in review even lessons not yet reached are listed as finished.
   */
  isReview: boolean;
}

/** What the course is about, and its lessons: those that are done, the one that is next, and the others. */
export function TrainingStartPage({ course, run, isReview }: TrainingStartPageProps) {
  const { locale, currentInstruction } = useWidgetsState(trainingRunSlice.of);
  const t = useTexts();
  const { tags, lessons } = course;
  const [picture] = course.avatar;
  // With the third of four lessons next this is 2: indexes 0 and 1 are finished, 2 is current, 3
  // is waiting. Without a match it is -1, so outside review all are waiting.
  const current = lessons.findIndex(({ lessonRef }) => lessonRef._id === currentInstruction);
  const list = useRef<HTMLOListElement>(null);
  // The items must be in the DOM before one can be found, hence an effect.
  useEffect(() => {
    // Below those that are done it may lie out of sight.
    if (current > 0) list.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
  }, [current]);
  return (
    <div className="training-start">
      <Written as="h1" texts={course.title} locale={locale} className="training-start-title-text" />
      {(picture || tags.length > 0) && (
        <div>
          {picture && (
            <RunPicture key={picture.id} file={picture} maxHeight="40vh" voiceControlActive={false} />
          )}
          {tags.length > 0 && (
            <ul className="training-tags">
              {tags.map((tag) => (
                <Chip key={tag} component="li" label={tag} />
              ))}
            </ul>
          )}
        </div>
      )}
      <Written
        as="p"
        texts={course.description}
        locale={locale}
        className="training-font-description-text"
        // On phones the keys scroll it.
        tabIndex={0}
        vuzix-focus="true"
      />
      {lessons.length === 0 ? (
        <ListNotice icon="school" text={t('training.run.noLessons')} />
      ) : (
        <ol ref={list} className="training-lessons">
          {lessons.map(({ lessonRef }, index) => (
            <LessonListItem
              key={lessonRef._id}
              instruction={lessonRef}
              position={index + 1}
              lastLocale={index === current ? run.lastLocale() : undefined}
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
