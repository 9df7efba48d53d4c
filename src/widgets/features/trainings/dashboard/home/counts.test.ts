import { expect, it } from 'vitest';

import { aCourse, progressIn } from '../../testing.ts';
import { countsOfCourses, countsOfCreator, countsOfTrainee } from './counts.ts';

const courses = [
  aCourse('own', { creator: { _id: 'eve', name: 'Eve' }, sharedWithUsers: ['a', 'b', 'c'] }),
  aCourse('orphan', { sharedWithUsers: ['a'] }),
  aCourse('other', { creator: { _id: 'max', name: 'Max' } }),
];
const entries = [
  progressIn('own', 'Finished', 'a'),
  progressIn('own', 'Failed', 'b'),
  progressIn('orphan', 'In progress', 'a'),
  progressIn('other', 'Finished', 'a'),
];

it.each([
  ['a trainee', countsOfTrainee(courses, entries.slice(0, 3)), [3, 3, 1, 1, 1]],
  ['the creator', countsOfCreator('eve', courses, entries), [1, 3, 1, 0, 2]],
  ['all courses', countsOfCourses(courses, entries), [3, 4, 2, 1, 1]],
  ['more entries than assignments', countsOfCourses(courses.slice(2), entries), [1, 0, 1, 0, 0]],
])('counts for %s', (_, { trainings, assignments, finished, inProgress, pending }, expected) => {
  expect([trainings, assignments, finished, inProgress, pending]).toEqual(expected);
});
