import type { Context } from 'hono';

import type { ApiFamily } from '../../core/api.ts';
import { sendDocument } from '../../core/documents/download.ts';
import { asksToAcquire, openEditLocks } from '../../core/editLocks.ts';
import type { StoredUser } from '../../core/records.ts';
import { forbidden, found, hasFeature, signedIn } from '../../core/request.ts';
import { createFileStore } from '../files/fileStore.ts';
import { createSuccessors } from './authorSuccessors.ts';
import { checklistOf } from './checklist.ts';
import { checkedInstruction, INSTRUCTION, LARGEST_RECORD } from './checks.ts';
import { createInstructions, has } from './instructions.ts';

export const instructionsApi: ApiFamily = (route, platform) => {
  const instructions = platform.service(createInstructions);
  const successors = platform.service(createSuccessors);
  const fileStore = platform.service(createFileStore);
  const locks = openEditLocks(platform.records, 'instruction');

  function expert(c: Context) {
    const user = signedIn(c, platform);
    if (user.role !== 'expert') throw forbidden();
    return user;
  }

  /** An expert who may export and import. */
  function caretaker(c: Context) {
    const user = expert(c);
    if (!hasFeature(platform.records, user, 'INSTRUCTIONS_CARE')) throw forbidden();
    return user;
  }

  function asked(c: Context, user: StoredUser, may = has) {
    const head = found(instructions.head(c.req.param('id') ?? ''));
    if (!may(head, user)) throw forbidden();
    return head;
  }

  route('GET /api/instructions/', { work: 10 }, (c) => {
    const user = signedIn(c, platform);
    successors.follow(user);
    const own = instructions.heads().filter((head) => has(head, user));
    return own.map(instructions.outline);
  });

  route('GET /api/instructions/lessons', { work: 10 }, (c) => {
    const user = signedIn(c, platform);
    if (!instructions.mayMakeCourses(user)) throw forbidden();
    const offered = instructions.heads().filter((head) => instructions.mayTeach(head, user));
    return offered.map(instructions.outline);
  });

  route('GET /api/instructions/:id', (c) =>
    instructions.describe(instructions.read(asked(c, signedIn(c, platform), instructions.mayRead))),
  );

  route(
    'POST /api/instructions/',
    { who: expert, body: { instruction: INSTRUCTION }, largestBody: LARGEST_RECORD },
    (_, { user, body: { instruction } }) =>
      instructions.describe(instructions.add(checkedInstruction(instruction), user)),
  );

  route('POST /api/instructions/:id/edit', (c) => {
    const user = expert(c);
    const head = asked(c, user);
    if (!asksToAcquire(c.req)) return locks.refresh(head._id, user._id);
    locks.acquire(head._id, user._id);
    const unknownUsers =
      head.creator === user._id ? instructions.strangersTo(user, head.sharedWithUsers) : [];
    return { ...instructions.read(head), unknownUsers };
  });

  route(
    'POST /api/instructions/:id',
    { who: expert, body: { instruction: INSTRUCTION }, largestBody: LARGEST_RECORD },
    (c, { user, body: { instruction } }) => {
      const head = asked(c, user);
      if (instruction !== null) {
        locks.requireHolder(head._id, user._id);
        instructions.change(head, checkedInstruction(instruction), user);
      }
      locks.release(head._id, user._id);
    },
  );

  route('POST /api/instructions/checkTrainingProgress/:id', (c) => {
    const { _id } = asked(c, signedIn(c, platform));
    return { inProgress: instructions.isInProgress(_id), courses: instructions.coursesWith(_id) };
  });

  route('DELETE /api/instructions/:id', async (c) => {
    const head = asked(c, signedIn(c, platform), ({ creator }, { _id }) => creator === _id);
    locks.clear(head._id);
    await instructions.remove(head);
  });

  route('GET /api/instructions/:id/export/zip', { work: 50 }, async (c) => {
    const instruction = instructions.read(asked(c, caretaker(c)));
    const { pack } = await import('./archive/pack.ts');
    return c.body(pack(instruction, fileStore), 200, { 'Content-Type': 'application/zip' });
  });

  route('POST /api/instructions/import/zip', { largestBody: Infinity, work: 50 }, async (c) => {
    const user = caretaker(c);
    const creator = () => caretaker(c)._id;
    const { unpack } = await import('./archive/unpack.ts');
    return instructions.describe(instructions.add(await unpack(c.req.raw, creator, fileStore), user));
  });

  route(
    'POST /api/instructions/export/pdf',
    {
      who: signedIn,
      body: {
        title: 'text',
        steps: [{ title: 'text', done: 'flag' }],
        locale: 'text',
      },
      largestBody: 64 * 1024,
      work: 100,
    },
    async (c, { user, body: run }) => {
      const title = run.title ?? '';
      const steps = (run.steps ?? []).map((step) => ({ title: step.title ?? '', done: step.done === true }));
      const checklist = await checklistOf({ title, steps, locale: run.locale ?? '' }, user);
      return sendDocument(c, title || 'instruction', 'pdf', checklist);
    },
  );
};
