import type { LocalizedText } from '../../../src/protocol/instructions.ts';
import type { EditedCourse, LessonAnswers, PassRate, ProgressState } from '../../../src/protocol/training.ts';
import type { Records } from '../../core/records.ts';

export interface StoredCourse extends Omit<EditedCourse, 'unknownUsers'> {
  _id: string;
  creator: string;
  date: string;
}

/** What a person has achieved, as the course was then: it may be changed or deleted. */
export interface Achievement {
  title: LocalizedText;
  /** The titles of the lessons. */
  lessons: LocalizedText[];
  passInPercent: PassRate;
}

/** One person's way through one course. */
export interface Entry {
  _id: string;
  course: string;
  user: string;
  state: ProgressState;
  started: string;
  ended?: string;
  /** The course was changed, and must be started again. */
  isReset?: boolean;
  /** The person has fetched the result document. */
  hasDocument?: boolean;
  /** The lesson's instruction; null when every lesson is done. */
  lesson: string | null;
  step: number;
  answers: LessonAnswers[];
  /** The result of an ended course, in percent. */
  score?: number;
  /** What was achieved in a finished course. */
  achieved?: Achievement;
}

export const openCourses = ({ table }: Records) => table<StoredCourse>('courses');
export const openEntries = ({ table }: Records) => table<Entry>('trainingEntries', 'course', 'user');

export const entryId = (course: string, user: string) => `${course}/${user}`;
