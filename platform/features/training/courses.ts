import { randomUUID } from 'node:crypto';

import type { FileRecord } from '../../../src/protocol/files.ts';
import type { Instruction } from '../../../src/protocol/instructions.ts';
import type { Course, Lesson, RunnableCourse } from '../../../src/protocol/training.ts';
import { events } from '../../../src/shared/events.ts';
import { demand } from '../../core/checks.ts';
import type { Platform } from '../../core/platform.ts';
import type { StoredUser } from '../../core/records.ts';
import { createFileAccess } from '../files/fileAccess.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createInstructions } from '../instructions/instructions.ts';
import { assignmentsIn, finishable, isInCircle, type Assignments } from './chain.ts';
import { openCourses, type StoredCourse } from './table.ts';

/** What other features hear about a course, each time with its record. */
interface CourseNews {
  /** The lessons of these courses have changed, so people who take part begin again. */
  restarted: StoredCourse;
  changed: StoredCourse;
  deleted: StoredCourse;
}

const NOBODY: Assignments = { users: new Set(), teams: new Set() };

const picturesOf = ({ avatar }: Pick<StoredCourse, 'avatar'>) => avatar.map(({ id }) => id);

const isTitleImage = ({ metadata = {} }: FileRecord) => 'trainingId' in metadata;

/** The courses: who has which, and how they look to whom. */
export function createCourses({ records, service }: Pick<Platform, 'records' | 'service'>) {
  const courses = openCourses(records);
  const instructions = service(createInstructions);
  const fileStore = service(createFileStore);
  const access = service(createFileAccess);
  const news = events<CourseNews>();

  const { isTrainer, mayMakeCourses } = instructions;
  /** The courses with the prerequisites that count now. */
  const inForce = () => finishable(courses.all());
  const isNamed = (file: string) => courses.all().some(({ avatar }) => avatar.some(({ id }) => id === file));
  const withLesson = (instruction: string) =>
    courses.all().filter(({ lessons }) => lessons.some(({ lessonRef }) => lessonRef === instruction));

  access.keep({
    holds: isTitleImage,
    // Its id is known only to those who have a course that shows it.
    mayRead: () => true,
    mayDelete: ({ _id }, user) => mayMakeCourses(user) && !isNamed(_id),
  });

  /** The people and teams of each course, without people whose account is gone. */
  function assignments() {
    const people = new Set(records.users.all().map(({ _id }) => _id));
    const among = ({ sharedWithUsers }: StoredCourse) => sharedWithUsers.filter((id) => people.has(id));
    return assignmentsIn(inForce().map((course) => ({ ...course, sharedWithUsers: among(course) })));
  }

  const isAmong = (user: StoredUser, { users, teams } = NOBODY) =>
    users.has(user._id) || user.teams.some((team) => teams.has(team));

  function lessonOf({ lessonRef, passInPercent }: Lesson): Lesson<Instruction | null> {
    const head = lessonRef ? instructions.head(lessonRef) : undefined;
    return { lessonRef: head ? instructions.describe(instructions.read(head)) : null, passInPercent };
  }

  function shown({ creator, ...course }: StoredCourse, assigned = assignments()): Course {
    const { users, teams } = assigned.get(course._id) ?? NOBODY;
    const author = records.users.get(creator);
    return {
      ...course,
      sharedWithUsers: [...users],
      sharedWithTeams: [...teams],
      unknownUsers: [],
      ...(author && { creator: { _id: creator, name: author.name } }),
    };
  }

  /** A trainer has all courses, anybody else those that they or one of their teams are assigned to. */
  function offeredTo(user: StoredUser): StoredCourse[] {
    if (isTrainer(user)) return inForce();
    const assigned = assignments();
    return inForce().filter(({ _id }) => isAmong(user, assigned.get(_id)));
  }

  /** Ends the request with 400 where it names what isn't there, isn't the author's, or closes a circle. */
  function settled(
    edited: Omit<StoredCourse, '_id' | 'creator' | 'date'>,
    author: StoredUser,
    _id: string,
    before?: StoredCourse,
  ): Omit<StoredCourse, 'creator' | 'date'> {
    const named = before && picturesOf(before);
    access.checkNames({
      author: author._id,
      ids: picturesOf(edited),
      before: named,
      isMeant: isTitleImage,
    });
    const all = courses.all();
    const isOffered = (id: string) => {
      const head = instructions.head(id);
      return head !== undefined && instructions.mayTeach(head, author);
    };
    demand(edited.lessons.every(({ lessonRef }) => lessonRef && isOffered(lessonRef)));
    // A trainer may have deleted a prerequisite meanwhile.
    const offered = new Set(offeredTo(author).map((course) => course._id));
    const dependencies = edited.dependencies.filter((id) => offered.has(id));
    const next = { ...edited, dependencies, _id };
    const others = all.filter((course) => course._id !== _id);
    demand(!isInCircle(next, others));

    // People who have this course only through another one aren't assigned to it by its next save.
    const { users, teams } = assignmentsIn(finishable(all)).get(_id) ?? NOBODY;
    const own = (ids: string[], implied: Set<string>, had: string[] = []) =>
      ids.filter((id) => had.includes(id) || !implied.has(id));
    return {
      ...next,
      sharedWithUsers: own(
        instructions.sharedBy(author, edited.sharedWithUsers, before?.sharedWithUsers),
        users,
        before?.sharedWithUsers,
      ),
      sharedWithTeams: own(edited.sharedWithTeams, teams, before?.sharedWithTeams),
    };
  }

  /** Where others build on this course, its own prerequisites take its place. */
  function release(id: string) {
    const { dependencies = [] } = courses.get(id) ?? {};
    for (const other of courses.all()) {
      if (!other.dependencies.includes(id)) continue;
      const needed = other.dependencies.flatMap((one) => (one === id ? dependencies : one));
      courses.save({ ...other, dependencies: [...new Set(needed)] });
    }
  }

  instructions.findLessonsBy((id) =>
    withLesson(id).map(({ title, lessons }) => ({ title, isOnlyLesson: lessons.length === 1 })),
  );
  instructions.on('changed', (id) => {
    for (const course of withLesson(id)) news.send('restarted', course);
  });
  instructions.on('deleted', (id) => {
    const shortened = withLesson(id).map((course) => {
      const lessons = course.lessons.filter(({ lessonRef }) => lessonRef !== id);
      return courses.save({ ...course, lessons });
    });
    for (const course of shortened) {
      news.send('restarted', course);
      // Nobody can finish it.
      if (course.lessons.length === 0) release(course._id);
    }
  });

  return {
    on: news.on,
    get: (id: string) => courses.get(id),
    all: () => courses.all(),
    withLesson,
    isTrainer,
    mayMakeCourses,
    isAssigned: (course: StoredCourse, user: StoredUser) => isAmong(user, assignments().get(course._id)),
    /** Returns a function that tells whether somebody is assigned to a course, and is quick for many of them. */
    assigned() {
      const assigned = assignments();
      return (course: string, user: StoredUser) => isAmong(user, assigned.get(course));
    },
    /** Ids of those that nobody gets through another course. */
    optional: () => courses.all().flatMap(({ _id, optionalDependency }) => (optionalDependency ? _id : [])),
    offeredTo,
    traineesOf({ _id }: StoredCourse): StoredUser[] {
      const assigned = assignments().get(_id);
      return records.users.all().filter((user) => isAmong(user, assigned));
    },
    /** The courses as lists show them. */
    list(some: StoredCourse[]): Course[] {
      const assigned = assignments();
      return some.map((course) => shown(course, assigned));
    },
    runnable: (course: StoredCourse): RunnableCourse => ({
      ...shown(course),
      lessons: course.lessons.map(lessonOf),
    }),
    /** The course as it is edited by a trainer who sees only the members of their own teams. */
    editable(course: StoredCourse, trainer: StoredUser): Course {
      const seen = shown(course);
      return { ...seen, unknownUsers: instructions.strangersTo(trainer, seen.sharedWithUsers) };
    },

    add(edited: Omit<StoredCourse, '_id' | 'creator' | 'date'>, author: StoredUser) {
      const { sharedWithUsers, ...course } = settled(edited, author, randomUUID());
      // Users who aren't trainers see only courses to which they are assigned.
      const users = isTrainer(author) ? sharedWithUsers : new Set([...sharedWithUsers, author._id]);
      const date = new Date().toISOString();
      courses.save({ ...course, sharedWithUsers: [...users], creator: author._id, date });
    },
    change(
      before: StoredCourse,
      edited: Omit<StoredCourse, '_id' | 'creator' | 'date'>,
      trainer: StoredUser,
      restarts: boolean,
    ) {
      const { _id, creator, date } = before;
      const after = courses.save({ ...settled(edited, trainer, _id, before), creator, date });
      news.send(restarts ? 'restarted' : 'changed', after);
    },
    async remove(course: StoredCourse) {
      records.together(() => {
        news.send('deleted', course);
        release(course._id);
        courses.remove(course._id);
      });
      for (const { id } of course.avatar) {
        const file = fileStore.get(id);
        if (file && isTitleImage(file) && !isNamed(id)) await fileStore.remove(id);
      }
    },
  };
}
