import type { StoredCourse } from './table.ts';

type Linked = Pick<StoredCourse, '_id' | 'dependencies'>;
type Assigned = Linked & Pick<StoredCourse, 'optionalDependency' | 'sharedWithUsers' | 'sharedWithTeams'>;

export interface Assignments {
  users: Set<string>;
  teams: Set<string>;
}

const byId = <One extends Linked>(courses: One[]) => new Map(courses.map((course) => [course._id, course]));

/** The ids of all that a course builds on: its own too when it stands in a circle. */
export function prerequisitesOf(id: string, courses: Map<string, Linked>): Set<string> {
  const found = new Set<string>();
  const waiting = [id];
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    for (const needed of courses.get(next)?.dependencies ?? []) {
      if (found.has(needed)) continue;
      found.add(needed);
      waiting.push(needed);
    }
  }
  return found;
}

export const isInCircle = (course: Linked, others: Linked[]) =>
  prerequisitesOf(course._id, byId([...others, course])).has(course._id);

/** Whoever has a course also has all that it builds on, but for what is optional. */
export function assignmentsIn(courses: Assigned[]): Map<string, Assignments> {
  const known = byId(courses);
  const assignments = new Map(
    courses.map(({ _id, sharedWithUsers, sharedWithTeams }) => [
      _id,
      { users: new Set(sharedWithUsers), teams: new Set(sharedWithTeams) },
    ]),
  );
  for (const { _id, sharedWithUsers, sharedWithTeams } of courses) {
    for (const needed of prerequisitesOf(_id, known)) {
      const implied = assignments.get(needed);
      if (!implied || known.get(needed)!.optionalDependency) continue;
      for (const user of sharedWithUsers) implied.users.add(user);
      for (const team of sharedWithTeams) implied.teams.add(team);
    }
  }
  return assignments;
}
