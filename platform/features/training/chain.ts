import { prerequisitesOf } from '../../../src/shared/rules/trainings.ts';
import type { StoredCourse } from './table.ts';

type Linked = Pick<StoredCourse, '_id' | 'dependencies'>;
type Assigned = Linked & Pick<StoredCourse, 'optionalDependency' | 'sharedWithUsers' | 'sharedWithTeams'>;

export interface Assignments {
  users: Set<string>;
  teams: Set<string>;
}

const byId = <One extends Linked>(courses: One[]) => new Map(courses.map((course) => [course._id, course]));

const allNeededBy = (id: string, courses: Map<string, Linked>) =>
  prerequisitesOf([id], (course) => courses.get(course)?.dependencies);

/** Nobody can finish a course without lessons, so its own prerequisites take its place where others build on it. */
export function finishable<One extends Linked & Pick<StoredCourse, 'lessons'>>(courses: One[]): One[] {
  const known = byId(courses);
  const isEmpty = (id: string) => known.get(id)?.lessons.length === 0;
  return courses.map((course) => {
    if (!course.dependencies.some(isEmpty)) return course;
    const needed = prerequisitesOf(course.dependencies.filter(isEmpty), (id) =>
      isEmpty(id) ? known.get(id)?.dependencies : undefined,
    );
    const dependencies = [...new Set([...course.dependencies, ...needed])].filter((id) => !isEmpty(id));
    return { ...course, dependencies };
  });
}

export const isInCircle = (course: Linked, others: Linked[]) =>
  allNeededBy(course._id, byId([...others, course])).has(course._id);

/**
 * The people and teams of each course. A person who is assigned to a course also has all courses on which it builds,
 * except for optional ones.
 */
export function assignmentsIn(courses: Assigned[]): Map<string, Assignments> {
  const known = byId(courses);
  const assignments = new Map(
    courses.map(({ _id, sharedWithUsers, sharedWithTeams }) => [
      _id,
      { users: new Set(sharedWithUsers), teams: new Set(sharedWithTeams) },
    ]),
  );
  for (const { _id, sharedWithUsers, sharedWithTeams } of courses) {
    for (const needed of allNeededBy(_id, known)) {
      const implied = assignments.get(needed);
      if (!implied || known.get(needed)!.optionalDependency) continue;
      for (const user of sharedWithUsers) implied.users.add(user);
      for (const team of sharedWithTeams) implied.teams.add(team);
    }
  }
  return assignments;
}
