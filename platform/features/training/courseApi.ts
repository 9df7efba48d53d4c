import type { Context } from 'hono';

import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { asksToAcquire, openEditLocks } from '../../core/editLocks.ts';
import { entitled, forbidden, found, signedIn } from '../../core/request.ts';
import { checkedCourse, COURSE } from './checks.ts';
import { createCourses } from './courses.ts';
import { createProgress } from './progress.ts';

export const courseApi: ApiFamily = (route, platform) => {
  const courses = platform.service(createCourses);
  const progress = platform.service(createProgress);
  const locks = openEditLocks(platform.records, 'training');

  const trainer = (c: Context) => entitled(c, platform, 'TRAINING_CARE');
  function author(c: Context) {
    const user = signedIn(c, platform);
    if (!courses.mayMakeCourses(user)) throw forbidden();
    return user;
  }
  const asked = (c: Context) => found(courses.get(c.req.param('id') ?? ''));

  route('GET /api/training/', { work: 10 }, (c) => {
    const shown = progress.coursesFor(signedIn(c, platform));
    return { courses: courses.list(shown), optionalDependencies: courses.optional() };
  });

  route('POST /api/training/', { who: author, body: { course: COURSE } }, (_, { user, body: { course } }) => {
    demand(course);
    courses.add(checkedCourse(course), user);
  });

  route('GET /api/training/:id', { work: 5 }, (c) => {
    const user = signedIn(c, platform);
    const { _id } = asked(c);
    const course = progress.coursesFor(user).find((one) => one._id === _id);
    if (!course) throw forbidden();
    return courses.runnable(course);
  });

  route('POST /api/training/:id/edit', (c) => {
    const user = trainer(c);
    const course = asked(c);
    if (!asksToAcquire(c.req)) return locks.refresh(course._id, user._id);
    locks.acquire(course._id, user._id);
    return courses.editable(course, user);
  });

  route(
    'POST /api/training/:id',
    { who: trainer, body: { course: COURSE } },
    (c, { user, body: { course } }) => {
      const before = asked(c);
      if (course) {
        locks.requireHolder(before._id, user._id);
        courses.change(before, checkedCourse(course), user, course.note === true);
      }
      locks.release(before._id, user._id);
    },
  );

  route('DELETE /api/training/:id', async (c) => {
    trainer(c);
    const course = asked(c);
    locks.clear(course._id);
    await courses.remove(course);
  });

  route('POST /api/training/checkTrainingProgress/:id', (c) => {
    trainer(c);
    return { inProgress: progress.isInProgress(asked(c)._id) };
  });
};
