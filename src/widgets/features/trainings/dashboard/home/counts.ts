import type { Course, TrainingProgress } from '../../../../../protocol/training.ts';

export interface Counts {
  trainings: number;
  /** How often the trainings are assigned. */
  assignments: number;
  finished: number;
  inProgress: number;
  /** The courses that aren't begun, or failed. */
  pending: number;
}

type Offered = Pick<Course, '_id' | 'creator' | 'sharedWithUsers'>;
type Entry = Pick<TrainingProgress, 'trainingRef' | 'progressState'>;

/** Results outlive their courses, and count no more. */
function counted(courses: Offered[], assignments: number, entries: Entry[]): Counts {
  const ids = new Set(courses.map(({ _id }) => _id));
  const inState = (state: Entry['progressState']) =>
    entries.filter(({ trainingRef, progressState }) => ids.has(trainingRef) && progressState === state)
      .length;
  const [finished, inProgress] = [inState('Finished'), inState('In progress')];
  return {
    trainings: courses.length,
    assignments,
    finished,
    inProgress,
    pending: Math.max(0, assignments - finished - inProgress),
  };
}

/** Counts the courses of a trainee. Every course that they can see is assigned to them. */
export const countsOfTrainee = (courses: Offered[], entries: Entry[]): Counts =>
  counted(courses, courses.length, entries);

/** Counts all courses and the progress of all people in them. */
export function countsOfCourses(courses: Offered[], entries: Entry[]): Counts {
  const assignments = courses.reduce((sum, { sharedWithUsers }) => sum + (sharedWithUsers?.length ?? 0), 0);
  return counted(courses, assignments, entries);
}

/** Counts the courses that a trainer has made. */
export const countsOfCreator = (creatorId: string, courses: Offered[], entries: Entry[]): Counts =>
  countsOfCourses(
    courses.filter(({ creator }) => creator?._id === creatorId),
    entries,
  );
