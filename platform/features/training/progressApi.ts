import type { ApiFamily } from '../../core/api.ts';
import { demand } from '../../core/checks.ts';
import { sendDocument } from '../../core/documents/download.ts';
import { found, signedIn } from '../../core/request.ts';
import { PROGRESS } from './checks.ts';
import { createCourses } from './courses.ts';
import { createProgress } from './progress.ts';
import { resultOf } from './result.ts';

export const progressApi: ApiFamily = (route, platform) => {
  const courses = platform.service(createCourses);
  const progress = platform.service(createProgress);

  route('GET /api/training/me/progress', { work: 5 }, (c) => progress.listFor(signedIn(c, platform)));

  route(
    'POST /api/training/progress/:id',
    { who: signedIn, body: { progress: PROGRESS }, mayBeEmpty: true },
    (c, { user, body, isEmpty }) => {
      const course = found(courses.get(c.req.param('id')));
      if (isEmpty) return progress.begin(course, user);

      const { progress: step } = body;
      const given = step?.currentMultipleChoice;
      demand(step && given?.instructionId);
      return progress.advance(course, user, {
        currentInstruction: step.currentInstruction ?? null,
        currentStep: step.currentStep ?? -1,
        currentMultipleChoice: {
          instructionId: given.instructionId,
          answers: (given.answers ?? []).map(({ stepId, answers }) => ({
            stepId: stepId ?? '',
            answers: answers ?? [],
          })),
        },
      });
    },
  );

  route('POST /api/training/deleteProgress/:id', (c) =>
    progress.remove(c.req.param('id'), signedIn(c, platform)._id),
  );

  route('GET /api/training/pdf/:id', { work: 100 }, async (c) => {
    const user = signedIn(c, platform);
    const entry = found(progress.get(c.req.param('id'), user._id));
    const { name, document } = await resultOf(found(entry.achieved), entry, user);
    progress.keepDocument(entry);
    return sendDocument(c, name, 'pdf', document);
  });
};
