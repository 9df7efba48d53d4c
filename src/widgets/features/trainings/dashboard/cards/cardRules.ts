import type {
  Course,
  CourseList,
  ProgressState,
  TrainingProgress,
} from '../../../../../protocol/training.ts';
import type { UserRecord } from '../../../../../protocol/user.ts';
import { besideName } from '../../../../../shared/dates.ts';
import { isCourseStartable } from '../../../../../shared/rules/trainings.ts';
import type { TranslationService } from '../../../../app/translations.ts';
import type { Listed } from '../../../listing/listView.ts';
import { publishedTexts } from '../../../listing/publishedTexts.ts';
import { ownProgress } from '../../ownProgress.ts';

/** Named as in their texts' keys. */
export const TRAINER_FILTERS = [
  'finalizedInstructions',
  'nonFinalizedInstructions',
  'myInstructions',
  'sharedInstructions',
] as const;
export const TRAINEE_FILTERS = ['assigned', 'inProgress', 'finished'] as const;

export type Filter = (typeof TRAINER_FILTERS)[number] | (typeof TRAINEE_FILTERS)[number];

/** How far the signed-in person has got in their courses. */
export interface CourseProgress {
  /** Nothing until the course is begun. */
  stateIn(course: string): ProgressState | undefined;
  isStartable(course: string): boolean;
}

export function courseProgressOf(
  user: UserRecord | null,
  trainings: TrainingProgress[] | undefined,
  offered: CourseList,
): CourseProgress {
  const stateIn = (course: string) => ownProgress({ user, trainings }, course)?.progressState;
  const isFinished = (course: string) => stateIn(course) === 'Finished';
  return { stateIn, isStartable: (course) => isCourseStartable(course, { ...offered, isFinished }) };
}

type Words = Pick<TranslationService, 'getTranslation' | 'dateToString'>;

/** The author and date of a course. It may have outlived its author's account. */
export const bylineOf = (
  { creator, date }: Pick<Course, 'creator' | 'date'>,
  writeDate: (date: string) => string,
): string => [creator?.name, besideName(writeDate(date))].filter(Boolean).join(', ');

export const listedFor = (
  userId: string | undefined,
  courses: Course[],
  { stateIn }: Pick<CourseProgress, 'stateIn'>,
  { getTranslation, dateToString }: Words,
): Listed<Course, Filter>[] =>
  courses.map((course) => {
    const { _id, creator, finalized } = course;
    const date = course.date ?? '';
    const name = getTranslation(publishedTexts(course.title, course.locales));
    const isMine = creator !== undefined && creator?._id === userId;
    const state = stateIn(_id);
    return {
      entry: course,
      name,
      date,
      texts: [
        _id,
        name,
        getTranslation(publishedTexts(course.description, course.locales)),
        date && dateToString(date),
        creator?.name ?? '',
      ],
      is: {
        finalizedInstructions: finalized === true,
        nonFinalizedInstructions: finalized !== true,
        myInstructions: isMine,
        sharedInstructions: !isMine,
        assigned: !state,
        inProgress: state === 'In progress',
        finished: state === 'Finished',
      },
    };
  });

export const tagsOf = (courses: Course[]): string[] =>
  [...new Set(courses.flatMap(({ tags }) => tags ?? []))].toSorted((one, other) => one.localeCompare(other));

/** The entries with one of the chosen tags; all when none is chosen. */
export const taggedWith = <Entry extends { entry: Pick<Course, 'tags'> }>(
  listed: Entry[],
  chosen: string[],
): Entry[] =>
  chosen.length === 0
    ? listed
    : listed.filter(({ entry }) => entry.tags?.some((tag) => chosen.includes(tag)));
