/** For tests. */
import type { Course, ProgressState, TrainingProgress } from '../../../protocol/training.ts';
import { newCourse } from './editor/courseRules.ts';

/** A course whose title is its id, too. */
export const aCourse = (title: string, change: Partial<Course> = {}): Course => ({
  ...newCourse('en'),
  _id: title,
  date: '2025-04-05T12:00:00.000Z',
  title: { en: title },
  ...change,
});

/** Eve's, unless told. */
export const progressIn = (course: string, state: ProgressState, user = 'eve'): TrainingProgress => ({
  trainingRef: course,
  userRef: { _id: user, name: user, email: `${user}@example.com` },
  progressState: state,
  progressDate: '2025-05-06T12:00:00.000Z',
  progressData: { currentInstruction: null, currentStep: -1, currentMultipleChoice: [] },
});
