import type { Course, TrainingProgress } from '../../../../../protocol/training.ts';

export interface Counts {
  trainings: number;
  /** How often the trainings are assigned. */
  assignments: number;
  finished: number;
  inProgress: number;
  /** Not begun, or failed. */
  pending: number;
}

type Offered = Pick<Course, '_id' | 'creator' | 'sharedWithUsers'>;
type Entry = Pick<TrainingProgress, 'trainingRef' | 'progressState'>;

function counted(trainings: number, assignments: number, entries: Entry[]): Counts {
  const inState = (state: Entry['progressState']) =>
    entries.filter(({ progressState }) => progressState === state).length;
  const [finished, inProgress] = [inState('Finished'), inState('In progress')];
  return {
    trainings,
    assignments,
    finished,
    inProgress,
    pending: Math.max(0, assignments - finished - inProgress),
  };
}

/** Of a trainee, to whom every course that they can see is assigned. */
export const countsOfTrainee = (courses: Offered[], entries: Entry[]): Counts =>
  counted(courses.length, courses.length, entries);

/** Of all courses, whoever works through them. */
export function countsOfCourses(courses: Offered[], entries: Entry[]): Counts {
  const assignments = courses.reduce((sum, { sharedWithUsers }) => sum + (sharedWithUsers?.length ?? 0), 0);
  return counted(courses.length, assignments, entries);
}

/** Of the courses that a trainer has made. */
export function countsOfCreator(creatorId: string, courses: Offered[], entries: Entry[]): Counts {
  const own = courses.filter(({ creator }) => creator?._id === creatorId);
  const ids = new Set(own.map(({ _id }) => _id));
  return countsOfCourses(
    own,
    entries.filter(({ trainingRef }) => ids.has(trainingRef)),
  );
}
