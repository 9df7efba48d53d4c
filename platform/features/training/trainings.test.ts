import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import type { SentCourse, StepAnswer } from '../../../src/protocol/training.ts';
import { pagesOfPdf } from '../../core/documents/testing.ts';
import { request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });

let platform: TestPlatform;

async function personOf(name: string) {
  const token = await signIn(platform, name);
  return {
    rest: restOf(platform, token),
    status: async (method: string, path: string, body?: unknown) =>
      (await request(platform, `/api/${path}`, { token, method, body })).status,
    file: async (path: string, body?: unknown) =>
      (
        await fetch(`${platform.address}/api/${path}`, {
          method: body ? 'POST' : 'GET',
          body: JSON.stringify(body),
          headers: { Authorization: `Bearer ${token}` },
        })
      ).arrayBuffer(),
  };
}

let expert: Awaited<ReturnType<typeof personOf>>, technician: typeof expert;

beforeEach(async () => {
  platform = await startPlatform();
  [expert, technician] = await Promise.all([personOf('expert'), personOf('technician')]);
});
afterEach(() => platform.close());

const rate = (percent = 0) => ({ active: percent > 0, percent });

const courseOf = (lessons: string[], more: Partial<SentCourse> = {}): SentCourse => ({
  avatar: [],
  title: { en: 'Pumps', de: 'Pumpen' },
  description: {},
  dependencies: [],
  optionalDependency: false,
  lessons: lessons.map((lessonRef) => ({ lessonRef, passInPercent: rate() })),
  sharedWithUsers: ['technician'],
  sharedWithTeams: [],
  locales: ['en'],
  localesInEdit: [],
  passInPercent: rate(),
  tags: [],
  unknownUsers: [],
  finalized: true,
  note: false,
  ...more,
});

async function addCourse(lessons: string[], more?: Partial<SentCourse>) {
  const known = new Set((await expert.rest('GET /api/training/')).courses.map(({ _id }) => _id));
  await expert.rest('POST /api/training/', { body: { course: courseOf(lessons, more) } });
  return (await expert.rest('GET /api/training/')).courses.find(({ _id }) => !known.has(_id))!._id;
}

const begin = (id: string) => technician.rest('POST /api/training/progress/:id', { id });

const post = (
  id: string,
  instructionId: string,
  currentStep: number,
  given: StepAnswer[] = [],
  currentInstruction: string | null = instructionId,
) =>
  technician.rest('POST /api/training/progress/:id', {
    id,
    body: {
      progress: {
        currentInstruction,
        currentStep,
        currentMultipleChoice: { instructionId, answers: given },
      },
    },
  });

const RIGHT: StepAnswer[] = [
  { stepId: 'stored-gearbox-check-2', answers: ['gearbox-check-2-1'] },
  { stepId: 'stored-gearbox-check-3', answers: ['gearbox-check-3-2', 'gearbox-check-3-1'] },
  { stepId: 'stored-gearbox-check-4', answers: [1, 2, 3, 4].map((place) => `gearbox-check-4-${place}`) },
];
const ONE_WRONG = [...RIGHT.slice(0, 2), { ...RIGHT[2]!, answers: RIGHT[2]!.answers.toReversed() }];
const MANDATORY_WRONG = [{ ...RIGHT[0]!, answers: ['gearbox-check-2-2'] }, ...RIGHT.slice(1)];

describe('taking part', () => {
  test('a lesson is repeated until it is passed, and the course ends with its score', async () => {
    const id = await addCourse(['light-curtain-test', 'gearbox-check'], { passInPercent: rate(60) });
    expect((await begin(id)).trainingProgress).toMatchObject({
      progressState: 'In progress',
      progressData: { currentInstruction: 'light-curtain-test', currentStep: -1, currentMultipleChoice: [] },
    });
    await post(id, 'light-curtain-test', 2);
    await post(id, 'light-curtain-test', -1, [], 'gearbox-check');
    await post(id, 'gearbox-check', 1, RIGHT.slice(0, 1));

    const failed = await post(id, 'gearbox-check', -1, MANDATORY_WRONG, null);
    expect(failed).toMatchObject({
      lessonFailed: true,
      trainingProgress: {
        progressData: {
          currentInstruction: 'gearbox-check',
          currentStep: -1,
          currentMultipleChoice: [{ instructionId: 'light-curtain-test', answers: [] }],
        },
      },
    });

    const done = await post(id, 'gearbox-check', -1, ONE_WRONG, null);
    expect(done).toMatchObject({
      lessonFailed: false,
      trainingFailed: false,
      training: { lessons: [{ lessonRef: { _id: 'light-curtain-test' } }, {}] },
      trainingProgress: { progressState: 'Finished', progressData: { currentInstruction: null } },
    });
    expect(done.trainingProgress.progressData.progressInPercent).toBeCloseTo(200 / 3);
    expect(await technician.status('POST', `training/deleteProgress/${id}`)).toBe(409);

    const [page] = await pagesOfPdf(await technician.file(`training/pdf/${id}`));
    expect(page).toMatch(/Pumps.*Tara Technician.*60 %.*66\.7 %.*Inspect the gearbox/s);
    const own = await technician.rest('GET /api/training/me/progress');
    expect(own.find(({ trainingRef }) => trainingRef === id)).toHaveProperty('resultPdf');
  });

  test('a failed course can be begun again', async () => {
    const id = await addCourse(['gearbox-check'], { passInPercent: rate(80) });
    await begin(id);
    const { trainingFailed, trainingProgress } = await post(id, 'gearbox-check', -1, ONE_WRONG, null);
    expect({ trainingFailed, state: trainingProgress.progressState }).toEqual({
      trainingFailed: true,
      state: 'Failed',
    });
    expect(trainingProgress.progressData.failedProgressInPercent).toBeCloseTo(200 / 3);
    expect(await technician.status('POST', `training/deleteProgress/${id}`)).toBe(200);
    expect((await begin(id)).trainingProgress.progressState).toBe('In progress');
  });

  test.each([
    ['another lesson', { currentMultipleChoice: { instructionId: 'filter-change', answers: [] } }, 409],
    ['a step that the lesson lacks', { currentStep: 4 }, 400],
    [
      'an answer to a foreign question',
      { currentMultipleChoice: { instructionId: 'gearbox-check', answers: [{ stepId: 'x', answers: [] }] } },
      400,
    ],
  ])('%s is refused', async (_, changes, status) => {
    const id = await addCourse(['gearbox-check', 'filter-change']);
    await begin(id);
    const progress = {
      currentInstruction: 'gearbox-check',
      currentStep: 0,
      currentMultipleChoice: { instructionId: 'gearbox-check', answers: [] },
      ...changes,
    };
    expect(await technician.status('POST', `training/progress/${id}`, { progress })).toBe(status);
  });

  test('only an assigned course whose prerequisites are finished can be begun', async () => {
    const first = await addCourse(['light-curtain-test'], { sharedWithUsers: [] });
    const second = await addCourse(['light-curtain-test'], { dependencies: [first] });
    const foreign = await addCourse(['light-curtain-test'], { sharedWithUsers: [] });
    const start = (id: string) => technician.status('POST', `training/progress/${id}`);
    expect(await start(foreign)).toBe(403);
    expect(await start(second)).toBe(409);
    await begin(first);
    await post(first, 'light-curtain-test', -1, [], null);
    expect(await start(second)).toBe(200);
  });
});

describe('keeping courses', () => {
  const edit = async (id: string, changes: Partial<SentCourse>, who = expert) => {
    const stored = await who.rest('POST /api/training/:id/edit/', { id });
    return who.status('POST', `training/${id}`, { course: { ...stored, note: false, ...changes } });
  };

  const entryOf = async (id: string) =>
    (await technician.rest('GET /api/training/me/progress')).find(({ trainingRef }) => trainingRef === id);

  test('a confirmed change sends people back to the start, a change of assignments does not', async () => {
    const id = await addCourse(['light-curtain-test', 'filter-change']);
    await begin(id);
    await post(id, 'light-curtain-test', -1, [], 'filter-change');
    await post(id, 'filter-change', 3);

    await edit(id, { sharedWithUsers: ['technician', 'lead'] });
    expect(await entryOf(id)).toMatchObject({ progressReset: false, progressData: { currentStep: 3 } });

    await edit(id, { note: true });
    expect(await entryOf(id)).toMatchObject({
      progressReset: true,
      progressData: { currentInstruction: 'light-curtain-test', currentStep: -1, currentMultipleChoice: [] },
    });
    const goOn = (currentStep: number, answers: StepAnswer[]) => {
      const instructionId = 'light-curtain-test';
      const currentMultipleChoice = { instructionId, answers };
      const progress = { currentInstruction: instructionId, currentStep, currentMultipleChoice };
      return technician.status('POST', `training/progress/${id}`, { progress });
    };
    expect(await goOn(1, [])).toBe(409);
    expect(await goOn(0, [{ stepId: 'from before', answers: [] }])).toBe(409);
    await post(id, 'light-curtain-test', 0);
    expect(await entryOf(id)).toMatchObject({ progressReset: false });
  });

  test('a changed instruction sends back whoever has it as a lesson, a deleted one leaves its courses', async () => {
    const instruction = { title: { en: 'New' }, steps: [{ id: 's', type: 'Basic' }], locales: ['en'] };
    expect(await expert.status('POST', 'instructions/', { instruction })).toBe(200);
    const own = (await expert.rest('GET /api/instructions/')).find(({ title }) => title.en === 'New')!._id;
    const id = await addCourse(['light-curtain-test', own]);
    await begin(id);
    await post(id, 'light-curtain-test', 1);
    expect(await expert.rest('POST /api/instructions/checkTrainingProgress/:id', { id: own })).toMatchObject({
      inProgress: true,
    });

    await expert.rest('POST /api/instructions/:id/edit/', { id: own });
    const changed = { ...instruction, steps: [{ id: 't', type: 'Basic' }] };
    expect(await expert.status('POST', `instructions/${own}`, { instruction: changed })).toBe(200);
    expect(await entryOf(id)).toMatchObject({ progressReset: true });

    await expert.rest('DELETE /api/instructions/:id', { id: own });
    expect((await expert.rest('GET /api/training/:id', { id })).lessons).toHaveLength(1);
  });

  test('a certificate says what was done, whatever becomes of the course', async () => {
    const id = await addCourse(['light-curtain-test'], { passInPercent: rate(60) });
    await begin(id);
    await post(id, 'light-curtain-test', -1, [], null);
    const lessons = courseOf(['filter-change']).lessons;
    await edit(id, { title: { en: 'Fans' }, lessons, passInPercent: rate(90) });
    const read = async () => (await pagesOfPdf(await technician.file(`training/pdf/${id}`)))[0];
    const certificate = await read();
    expect(certificate).toMatch(/Pumps.*60 %.*Test the light curtain/s);
    expect(certificate).not.toContain('hydraulic filter');
    const protocol = await expert.rest('GET /api/training/userTrainings/:id', { id: 'technician' });
    expect(protocol.map(({ trainingTitle }) => trainingTitle.en)).toContain('Pumps');
    await expert.rest('DELETE /api/training/:id', { id });
    expect(await read()).toBe(certificate);
    const listed = async ({ rest }: typeof expert) =>
      (await rest('GET /api/training/')).courses.find(({ _id }) => _id === id);
    expect(await listed(technician)).toMatchObject({ title: { en: 'Pumps' }, lessons: [] });
    expect(await listed(expert)).toBeUndefined();
    // By these entries the dashboard knows who has finished what.
    for (const { rest } of [technician, expert]) {
      const entry = { trainingRef: id, progressState: 'Finished' };
      expect(await rest('GET /api/training/me/progress')).toContainEqual(expect.objectContaining(entry));
    }
  });

  test('who is taken out of a course keeps what they have finished, and nothing else', async () => {
    const [done, begun] = [await addCourse(['light-curtain-test']), await addCourse(['light-curtain-test'])];
    await begin(done);
    await post(done, 'light-curtain-test', -1, [], null);
    await begin(begun);
    for (const id of [done, begun]) await edit(id, { sharedWithUsers: [] });
    const { courses } = await technician.rest('GET /api/training/');
    const states = await technician.rest('GET /api/training/me/progress');
    const shown = [...courses.map(({ _id }) => _id), ...states.map(({ trainingRef }) => trainingRef)];
    expect(shown.filter((id) => id === done || id === begun)).toEqual([done, done]);
    const open = [done, begun].map((id) => technician.status('GET', `training/${id}`));
    expect(await Promise.all(open)).toEqual([200, 403]);
  });

  test('a course that loses its only lesson holds up no other, and the question before names it', async () => {
    const instruction = { title: { en: 'New' }, steps: [{ id: 's', type: 'Basic' }], locales: ['en'] };
    await expert.status('POST', 'instructions/', { instruction });
    const own = (await expert.rest('GET /api/instructions/')).find(({ title }) => title.en === 'New')!._id;
    const first = await addCourse(['light-curtain-test']);
    const middle = await addCourse([own], { title: { en: 'Middle' }, dependencies: [first] });
    const last = await addCourse([own, 'light-curtain-test'], { dependencies: [middle] });

    const { courses } = await expert.rest('POST /api/instructions/checkTrainingProgress/:id', { id: own });
    expect(courses).toEqual([
      { title: { en: 'Middle' }, isOnlyLesson: true },
      { title: { en: 'Pumps', de: 'Pumpen' }, isOnlyLesson: false },
    ]);
    await expert.rest('DELETE /api/instructions/:id', { id: own });
    expect((await technician.rest('GET /api/training/:id', { id: last })).dependencies).toEqual([first]);
    await begin(first);
    await post(first, 'light-curtain-test', -1, [], null);
    // Its trainer had the editor open meanwhile.
    await edit(last, { dependencies: [middle] });
    expect((await technician.rest('GET /api/training/:id', { id: last })).dependencies).toEqual([first]);
    expect((await begin(last)).trainingProgress.progressState).toBe('In progress');
  });

  test('trainers assign people of their teams; those of other teams stay assigned, and only these are named', async () => {
    const partner = { sharedWithUsers: ['colleague-95'] };
    const id = await addCourse(['light-curtain-test'], partner);
    const read = () => expert.rest('POST /api/training/:id/edit/', { id });
    expect(await read()).toMatchObject({ sharedWithUsers: [], unknownUsers: [] });
    await edit(id, partner);
    expect(await read()).toMatchObject({ sharedWithUsers: [], unknownUsers: [] });

    await edit(id, {});
    await edit(id, partner, await personOf('lead'));
    await edit(id, { title: { en: 'Pump' } });
    expect(await read()).toMatchObject({ ...partner, unknownUsers: [{ _id: 'colleague-95' }] });
  });

  test('who has left the company is assigned to nothing any more', async () => {
    const id = await addCourse(['light-curtain-test'], { sharedWithUsers: ['technician', 'colleague-1'] });
    expect(await (await personOf('admin')).status('DELETE', 'users/colleague-1')).toBe(200);
    const { courses } = await expert.rest('GET /api/training/');
    expect(courses.find(({ _id }) => _id === id)?.sharedWithUsers).toEqual(['technician']);
  });

  test('a circle, a doubled and an unknown lesson, and a colleague’s own picture are refused', async () => {
    const first = await addCourse([]);
    const second = await addCourse([], { dependencies: [first] });
    const refused = [
      await edit(first, { dependencies: [second] }),
      await edit(first, courseOf(['filter-change', 'filter-change'])),
      await edit(first, courseOf(['nothing'])),
      await edit(first, { avatar: [{ id: 'demo-gear', fileType: 'image', name: 'worn-tooth.svg' }] }),
    ];
    expect(refused).toEqual([400, 400, 400, 400]);
    expect(await edit(first, courseOf(['filter-change']))).toBe(200);
  });

  test('a deleted course blocks no other, and stays in the protocol of whoever finished it', async () => {
    const first = await addCourse(['light-curtain-test']);
    const second = await addCourse(['light-curtain-test'], { dependencies: [first] });
    await begin(first);
    await post(first, 'light-curtain-test', -1, [], null);

    await expert.rest('POST /api/training/:id/edit/', { id: first });
    expect(await expert.status('DELETE', `training/${first}`)).toBe(409);
    await expert.rest('POST /api/training/:id', { id: first, body: { course: null } });
    expect(await expert.status('DELETE', `training/${first}`)).toBe(200);

    const { courses } = await expert.rest('GET /api/training/');
    expect(courses.find(({ _id }) => _id === second)).toMatchObject({ dependencies: [] });
    const kept = await expert.rest('GET /api/training/userTrainings/:id', { id: 'technician' });
    expect(kept).toContainEqual(
      expect.objectContaining({ trainingRef: null, trainingTitle: { en: 'Pumps', de: 'Pumpen' } }),
    );
  });

  test('a trainee sees no protocol, no foreign course, and changes none', async () => {
    const id = await addCourse(['light-curtain-test'], { sharedWithUsers: [] });
    const asked: [string, string, unknown?][] = [
      ['GET', `training/${id}`],
      ['POST', `training/${id}/edit/`],
      ['POST', `training/${id}`, { course: null }],
      ['DELETE', `training/${id}`],
      ['POST', 'training/', { course: courseOf([]) }],
      ['GET', `training/courseProtocol/${id}`],
      ['GET', 'training/userTrainings/expert'],
      ['POST', 'training/export/protocol/CSV', { data: [], fileName: 'a.csv' }],
      ['GET', 'instructions/lessons'],
    ];
    for (const [method, path, body] of asked) {
      expect([path, await technician.status(method, path, body)]).toEqual([path, 403]);
    }
    const { courses } = await technician.rest('GET /api/training/');
    expect(courses.map(({ _id }) => _id)).not.toContain(id);
  });

  test('an expert who is no trainer makes a course, has it as a trainee, and reaches no other by it', async () => {
    const foreign = await addCourse(['light-curtain-test'], { sharedWithUsers: [] });
    const admin = await personOf('admin');
    const user = { name: 'Tara', email: 'technician@example.com', role: 'expert', language: 'en' };
    const team = { _id: 'field-service' };
    expect(await admin.status('PUT', 'users/technician', { user: { ...user, team } })).toBe(200);
    const author = await personOf('technician');

    const lessons = await author.rest('GET /api/instructions/lessons');
    const course = courseOf([lessons[0]!._id], { sharedWithUsers: [], dependencies: [foreign] });
    expect(await author.status('POST', 'training/', { course })).toBe(200);
    const { courses } = await author.rest('GET /api/training/');
    const own = courses.find(({ creator }) => creator?._id === 'technician')!;
    expect(own).toMatchObject({ sharedWithUsers: ['technician'], dependencies: [] });
    expect(courses.map(({ _id }) => _id)).not.toContain(foreign);
    expect(await author.status('POST', `training/progress/${own._id}`)).toBe(200);
    expect(await author.status('DELETE', `training/${own._id}`)).toBe(403);
  });

  test('a protocol is exported as it was sent, under a name that is no path', async () => {
    const rows = [
      ['Ülkü Şahin', 'Finished'],
      ['王', '=1+1'],
    ];
    const header = [
      { id: 'name', label: 'Name' },
      { id: 'state', label: 'Status' },
    ];
    const [page] = await pagesOfPdf(
      await expert.file('training/export/protocol/PDF', {
        format: 'PDF',
        title: 'Gearbox care',
        additionalInfo: [{ key: 'Date', value: '26 December 2026', showKey: true }],
        header,
        rows,
        fileName: '../../protocol.pdf',
      }),
    );
    for (const text of ['Gearbox care', '26 December 2026', 'Status', 'Ülkü Şahin', '王']) {
      expect(page).toContain(text);
    }
    const data = rows.map(([name, state]) => ({ Name: name, Status: state }));
    const csv = await expert.file('training/export/protocol/CSV', { data, fileName: 'a.csv' });
    expect(Buffer.from(csv).toString()).toBe("\uFEFFName,Status\r\nÜlkü Şahin,Finished\r\n王,'=1+1\r\n");
  });
});
