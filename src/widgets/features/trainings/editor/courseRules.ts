import type { Course, EditedCourse, Lesson } from '../../../../protocol/training.ts';
import { inLatinDigits } from '../../../../shared/rules/serviceNumber.ts';
import { isEqualBySortedKeys as courseEquals } from '../../editing/isEqualBySortedKeys.ts';
import { emptyText, withAllCodes } from '../../editing/localization.ts';

const NO_PASS_RATE = { active: false, percent: 70 };

export const newCourse = (language: string): EditedCourse => ({
  avatar: [],
  title: emptyText(),
  description: emptyText(),
  dependencies: [],
  optionalDependency: false,
  lessons: [],
  sharedWithUsers: [],
  sharedWithTeams: [],
  locales: [language],
  localesInEdit: [],
  passInPercent: NO_PASS_RATE,
  tags: [],
  unknownUsers: [],
  finalized: false,
});

/** A new course to which nothing was done, in whichever language it began. */
export const isUntouched = (course: EditedCourse): boolean =>
  courseEquals(course, newCourse(course.locales[0] ?? ''));

/** A stored course as the editor takes it: the fields that it may change, each with a value. */
export function editableOf(stored: Course<string | null, unknown>): EditedCourse {
  const blank = newCourse('en');
  const valueOf = ([field, value]: [string, unknown]) => [field, Reflect.get(stored, field) ?? value];
  const course: EditedCourse = Object.fromEntries(Object.entries(blank).map(valueOf));
  return {
    ...course,
    title: withAllCodes(course.title),
    description: withAllCodes(course.description),
    // A lesson whose instruction is gone could neither be shown nor saved.
    lessons: course.lessons
      .filter(({ lessonRef }) => lessonRef !== null)
      .map((lesson) => ({ ...lesson, passInPercent: lesson.passInPercent ?? NO_PASS_RATE })),
  };
}

/** Reads a pass rate from a slider or a field. */
export function percentOf(value: number | string): number {
  // Many phones' number keys have a comma and no point.
  const percent = Number.parseFloat(inLatinDigits(String(value)).replace(',', '.'));
  return Number.isNaN(percent) ? 0 : Math.min(percent, 100);
}

/** The lessons that stay keep their places and pass rates; new ones follow. */
export function withChosen(lessons: Lesson[], chosen: string[]): Lesson[] {
  const kept = lessons.filter(({ lessonRef }) => lessonRef !== null && chosen.includes(lessonRef));
  const added = chosen.filter((id) => !kept.some(({ lessonRef }) => lessonRef === id));
  return [...kept, ...added.map((lessonRef) => ({ lessonRef, passInPercent: NO_PASS_RATE }))];
}

/** Whether people who are assigned to this course may be assigned to others by that, or the other way round. */
export function isInChain(
  { dependencies, optionalDependency }: Pick<EditedCourse, 'dependencies' | 'optionalDependency'>,
  courses: Pick<Course, 'dependencies'>[],
  id?: string,
): boolean {
  if (optionalDependency) return false;
  return id === undefined
    ? dependencies.length > 0
    : courses.some((course) => course.dependencies?.includes(id));
}
