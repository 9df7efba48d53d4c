import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';

import texts from 'document-texts';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import sharp from 'sharp';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import type { MediaFile } from '../../../src/protocol/files.ts';
import type { EditedInstruction, Instruction, InstructionStep } from '../../../src/protocol/instructions.ts';
import { filesOf } from '../../../src/shared/rules/instructionFiles.ts';
import type { ApiFamily } from '../../core/api.ts';
import { pagesOfPdf } from '../../core/documents/testing.ts';
import { fieldsOf } from '../../core/fieldsOf.ts';
import { PLUGINS } from '../../plugins.ts';
import { laterBy, request, restOf, signIn, startPlatform, type TestPlatform } from '../../testing.ts';
import { createInstructions } from './instructions.ts';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });

async function personOf(name: string) {
  const token = await signIn(platform, name);
  const send = (path: string, method = 'GET', body?: BodyInit) =>
    fetch(`${platform.address}/api/${path}`, { method, body, headers: { Authorization: `Bearer ${token}` } });

  function sendFile(path: string, file: File, metadata = {}) {
    const form = new FormData();
    form.append('file', file);
    form.append('additionalMetadata', JSON.stringify(metadata));
    return send(path, 'POST', form);
  }

  const rest = restOf(platform, token);
  return {
    send,
    read: (id: string) => rest('GET /api/instructions/:id', { id }),
    list: async () => (await rest('GET /api/instructions/')).map(({ _id }) => _id),
    status: async (method: string, path: string, body?: unknown) =>
      (await request(platform, `/api/${path}`, { token, method, body })).status,
    bytes: async (path: string) => new Uint8Array(await (await send(path)).arrayBuffer()),
    async create(instruction: EditedInstruction) {
      return String(fieldsOf(await rest('POST /api/instructions/', { body: { instruction } }))._id);
    },
    async upload(metadata: object = { instructionId: null }): Promise<MediaFile> {
      const png = await sharp({ create: { width: 8, height: 8, channels: 3, background: 'red' } })
        .png()
        .toBuffer();
      const file = new File([new Uint8Array(png)], '../valve.png', { type: 'image/png' });
      const stored = await (await sendFile('files/', file, metadata)).json();
      return { id: stored._id, thumbnailId: stored.metadata.thumbnail, fileType: 'image', name: file.name };
    },
    import: (zip: Uint8Array) =>
      sendFile('instructions/import/zip', new File([new Uint8Array(zip)], 'a.zip')),
  };
}

let platform: TestPlatform;
let expert: Awaited<ReturnType<typeof personOf>>, lead: typeof expert, technician: typeof expert;

beforeEach(async () => {
  platform = await startPlatform();
  [expert, lead, technician] = await Promise.all([
    personOf('expert'),
    personOf('lead'),
    personOf('technician'),
  ]);
});
afterEach(() => {
  vi.restoreAllMocks();
  return platform.close();
});

const step = (id: string, fields: Partial<InstructionStep> = {}): InstructionStep => ({
  id,
  title: { en: id },
  type: 'Basic',
  confirmation: false,
  content: {},
  multiplechoice: null,
  files: [],
  inlineFile: '',
  inlineFilePageRange: [],
  ...fields,
});

const record = (fields: Partial<EditedInstruction> = {}): EditedInstruction => ({
  avatar: [],
  title: { en: 'Valve' },
  description: {},
  steps: [step('open')],
  sharedWithUsers: ['lead'],
  sharedWithTeams: [],
  voiceControl: false,
  locales: ['en'],
  localesInEdit: [],
  finalized: false,
  ...fields,
});

const acquire = (who: typeof expert, id: string) => who.status('POST', `instructions/${id}/edit/`);
const refresh = (who: typeof expert, id: string) => who.status('POST', `instructions/${id}/edit`);
const save = (who: typeof expert, id: string, instruction: EditedInstruction | null) =>
  who.status('POST', `instructions/${id}`, { instruction });

function later(seconds: number) {
  vi.spyOn(performance, 'now').mockImplementation(laterBy(seconds * 1000));
}

test('people have what they created, and what is shared with them or their team', async () => {
  const forTeam = await expert.create(record({ sharedWithUsers: [], sharedWithTeams: ['field-service'] }));
  expect(await technician.list()).toEqual(['filter-change', 'gearbox-check', 'light-curtain-test', forTeam]);
  expect(await (await personOf('company')).list()).toEqual([]);
  expect(await technician.read(forTeam)).toMatchObject({ creator: { _id: 'expert', name: 'Erik Expert' } });

  const refused = await Promise.all([
    lead.status('GET', 'instructions/belt-tension'),
    lead.status('GET', 'instructions/belt-tension/export/zip'),
    acquire(lead, 'belt-tension'),
    lead.status('DELETE', 'instructions/filter-change'),
    acquire(technician, 'filter-change'),
    technician.status('POST', 'instructions/', { instruction: record() }),
    technician.status('GET', 'instructions/filter-change/export/zip'),
    technician.status('POST', 'instructions/import/zip'),
  ]);
  expect(new Set(refused)).toEqual(new Set([403]));
  expect((await request(platform, '/api/instructions/')).status).toBe(401);
});

test('the pictures in the texts of steps come with the instruction, not with the list', async () => {
  const content = { en: `<img src="data:image/png;base64,${'A'.repeat(9000)}">` };
  const id = await expert.create(record({ steps: [step('open', { content, confirmation: true })] }));
  const listed = await (await expert.send('instructions/')).json();
  const { steps } = listed.find(({ _id }: Instruction) => _id === id);
  expect(steps).toMatchObject([{ id: 'open', confirmation: true, content: {} }]);
  expect(JSON.stringify(steps)).not.toContain('AAAA');
  expect((await expert.read(id)).steps).toMatchObject([{ content }]);
});

test('a save keeps the ids of steps, and only the creator changes the sharing', async () => {
  const id = await expert.create(
    Object.assign(record(), { creator: 'lead', productReferences: [{ id: 'p' }] }),
  );
  const before = await expert.read(id);
  expect(before).toMatchObject({ creator: { _id: 'expert' }, productReferences: [] });

  expect(await (await lead.send(`instructions/${id}/edit/`, 'POST')).json()).toMatchObject({
    creator: 'expert',
  });
  const picture = step('look', {
    content: { en: `<img src="data:image/png;base64,${'A'.repeat(1_200_000)}">` },
  });
  expect(await save(lead, id, record({ steps: [picture, step('open')], sharedWithUsers: [] }))).toBe(200);

  const { steps, sharedWithUsers } = await expert.read(id);
  expect(steps.map(({ _id }) => _id)).toEqual([expect.any(String), before.steps[0]!._id]);
  expect(sharedWithUsers).toEqual(['lead']);
});

test('whoever shares an instruction, and nobody else, reads who has it without being in their teams', async () => {
  const id = await expert.create(
    record({ sharedWithUsers: ['lead', 'inactive', 'colleague-95', 'long-gone'] }),
  );
  const edited = async (who: typeof expert) => {
    const { unknownUsers } = await (await who.send(`instructions/${id}/edit/`, 'POST')).json();
    await save(who, id, null);
    return unknownUsers;
  };
  expect(await edited(expert)).toEqual([
    { _id: 'inactive', name: 'Ina Inactive', email: 'inactive@example.com' },
  ]);
  expect(await edited(lead)).toEqual([]);
});

test('a feature that builds on instructions hears of changes to their steps, and tells who is in the middle of one', async () => {
  const heard: string[] = [];
  const listening: ApiFamily = (_route, { service }) => {
    const instructions = service(createInstructions);
    for (const news of ['changed', 'deleted'] as const) instructions.on(news, () => heard.push(news));
    instructions.checkProgressBy((id) => id === 'gearbox-check');
  };
  await platform.close();
  platform = await startPlatform({}, [...PLUGINS, { api: [listening] }]);
  expert = await personOf('expert');

  // Editors send a text for each language, and records may lack what is empty.
  const known = await expert.read('gearbox-check');
  await acquire(expert, known._id);
  const title = { fr: '', ...known.title };
  expect(await save(expert, known._id, record({ ...known, title, sharedWithUsers: [] }))).toBe(200);
  expect(heard).toEqual([]);

  const id = await expert.create(record());
  for (const edited of [record({ title: { en: 'Pump' } }), record({ steps: [step('close')] })]) {
    await acquire(expert, id);
    await save(expert, id, edited);
  }
  const check = async (which: string) =>
    (await expert.send(`instructions/checkTrainingProgress/${which}`, 'POST')).json();
  expect([await check(id), await check('gearbox-check')]).toMatchObject([
    { inProgress: false },
    { inProgress: true },
  ]);
  await expert.status('DELETE', `instructions/${id}`);
  expect(heard).toEqual(['changed', 'deleted']);
});

test('a record that breaks the rules is refused', async () => {
  const file = { id: 'f', fileType: 'image', name: 'f' };
  const asking = (...marks: boolean[]) => {
    const answers = marks.map((correct, index) => ({ id: `a${index}`, title: {}, correct }));
    const multiplechoice = {
      question: {},
      answers,
      choices: 1,
      multVariant: 'normal',
      mustBeCorrect: false,
    } as const;
    return step('ask', { multiplechoice });
  };
  const broken: object[] = [
    { steps: [] },
    { locales: [] },
    { locales: ['xx'] },
    { localesInEdit: ['en'] },
    { avatar: [file, file] },
    { title: { en: 7 } },
    { steps: [step('a'), step('a')] },
    { steps: [step('a0'), asking(true, false)] },
    { steps: [asking(true)] },
    { steps: [asking(true, true)] },
    { steps: [step('a', { inlineFilePageRange: [3, 2] })] },
  ];
  for (const fields of broken) {
    const status = await expert.status('POST', 'instructions/', { instruction: { ...record(), ...fields } });
    expect.soft(status, JSON.stringify(fields)).toBe(400);
  }
});

describe('the edit lock', () => {
  test('keeps others out until it is released, also by a save; a late refresh locks nothing', async () => {
    const id = await expert.create(record());
    expect([await acquire(expert, id), await acquire(expert, id)]).toEqual([200, 200]);
    await save(lead, id, null);
    expect([await acquire(lead, id), await refresh(lead, id), await save(lead, id, record())]).toEqual([
      409, 409, 409,
    ]);
    expect(await expert.status('DELETE', `instructions/${id}`)).toBe(409);

    await save(expert, id, null);
    expect([await acquire(lead, id), await save(lead, id, record())]).toEqual([200, 200]);
    await refresh(lead, id);
    expect(await acquire(expert, id)).toBe(200);
  });

  test('lapses 30 s after its last refresh, and then a late save overwrites nothing', async () => {
    const id = await expert.create(record());
    await acquire(expert, id);
    later(20);
    await refresh(expert, id);
    later(29);
    expect(await acquire(lead, id)).toBe(409);
    later(2);
    expect(await acquire(lead, id)).toBe(200);
    await save(lead, id, record({ title: { en: 'Hers' } }));

    await refresh(expert, id);
    expect(await save(expert, id, record({ title: { en: 'His' } }))).toBe(409);
    expect((await expert.read(id)).title).toEqual({ en: 'Hers' });
  });

  test('outlasts a sleep and a restart while nobody else wants it', async () => {
    const id = await expert.create(record());
    await acquire(expert, id);
    later(3600);
    await platform.restart();
    expect(await save(expert, id, record())).toBe(200);
  });
});

test('a file stays while an instruction names it, and only its own files go with it', async () => {
  const [loose, own, twice, unmarked] = [
    await expert.upload(),
    await expert.upload(),
    await expert.upload(),
    await expert.upload({}),
  ];
  const id = await expert.create(record({ avatar: [own], steps: [step('a', { files: [twice, unmarked] })] }));
  await expert.create(record({ avatar: [twice] }));
  const remove = (who: typeof expert, file?: string) => who.status('DELETE', `files/${file}`);
  expect([await remove(expert, own.id), await remove(expert, own.thumbnailId)]).toEqual([403, 403]);
  expect([await remove(technician, loose.id), await remove(lead, loose.id)]).toEqual([403, 200]);

  const packed = Object.keys(unzipSync(await expert.bytes(`instructions/${id}/export/zip`)));
  expect(packed).toEqual([
    'instruction.json',
    `files/${own.id}/__valve.png`,
    `files/${twice.id}/__valve.png`,
  ]);

  await expert.status('DELETE', `instructions/${id}`);
  const left = () =>
    Promise.all([own, twice, unmarked].map((file) => expert.status('GET', `files/info/${file.id}`)));
  // Somebody may be in the middle of it.
  expect(await left()).toEqual([200, 200, 200]);
  later(25 * 3600);
  await platform.restart();
  await vi.waitFor(async () => expect(await left()).toEqual([404, 200, 200]));
});

test('a replaced file stays for a day for whoever is in the middle of the instruction', async () => {
  const [old, loose, back] = [await expert.upload(), await expert.upload(), await expert.upload()];
  const naming = (...files: MediaFile[]) => record({ steps: [step('open', { files })] });
  const id = await expert.create(naming(old, back));
  await acquire(expert, id);
  await save(expert, id, naming());
  const files = [old, loose, back];
  const ask = (method: string) => Promise.all(files.map((file) => expert.status(method, `files/${file.id}`)));
  expect(await ask('DELETE')).toEqual([200, 200, 200]);
  expect(await ask('GET')).toEqual([200, 404, 200]);

  await acquire(expert, id);
  await save(expert, id, naming(back));
  later(25 * 3600);
  await platform.restart();
  await vi.waitFor(async () => expect(await ask('GET')).toEqual([404, 404, 200]));
});

test("nobody puts a colleague's own file into an instruction, but who edits one leaves what is there", async () => {
  const own = await lead.upload({});
  const [named, smaller] = [own, { ...own, id: own.thumbnailId! }].map((file) => record({ avatar: [file] }));
  const create = (who: typeof expert, instruction = named) =>
    who.status('POST', 'instructions/', { instruction });
  expect([await create(expert), await create(expert, smaller)]).toEqual([400, 400]);

  const id = await lead.create({ ...named!, sharedWithUsers: ['expert'] });
  await acquire(expert, id);
  expect(await save(expert, id, { ...named!, title: { en: 'Pump' } })).toBe(200);
});

describe('an archive', () => {
  /** All that a run shows, the files by their content. */
  async function asRun({
    title,
    description,
    locales,
    localesInEdit,
    voiceControl,
    avatar,
    steps,
  }: Instruction) {
    const files = filesOf({ avatar, steps }).map(async ({ id, name }) => [
      name,
      await lead.bytes(`files/get/${id}`),
    ]);
    const shown = steps.map(({ _id, files: own, inlineFile, ...rest }) => [
      rest,
      own.findIndex(({ id }) => id === inlineFile),
    ]);
    return [title, description, locales, localesInEdit, voiceControl, shown, await Promise.all(files)];
  }

  test.each(['filter-change', 'gearbox-check'])('brings %s back as it was', async (id) => {
    const before = await asRun(await expert.read(id));
    const zip = await expert.bytes(`instructions/${id}/export/zip`);
    expect(await expert.status('DELETE', `instructions/${id}`)).toBe(200);

    // Packed anew, as by somebody who has looked into it.
    const inItsFolder = Object.entries(unzipSync(zip)).flatMap(([name, content]) => [
      [`Export/${dirname(name)}/.hidden`, strToU8('How the folder is shown')],
      [`Export/${name}`.replaceAll('/', '\\'), content],
    ]);
    for (const archive of [zip, zipSync(Object.fromEntries(inItsFolder))]) {
      const imported: Instruction = await (await lead.import(archive)).json();
      expect(imported).toMatchObject({
        creator: { name: 'Lea Lead' },
        sharedWithUsers: [],
        productReferences: [],
      });
      expect(await asRun(await lead.read(imported._id))).toEqual(before);
    }
  });

  test('that arrives in many pieces is taken whole', async () => {
    const content = { en: 'A'.repeat(500_000) };
    const id = await expert.create(record({ steps: [step('look', { content })] }));
    const answer = await lead.import(await expert.bytes(`instructions/${id}/export/zip`));
    expect(answer.status).toBe(200);
    const { steps }: Instruction = await answer.json();
    expect(steps[0]?.content.en).toHaveLength(content.en.length);
  });

  test('gets new thumbnails', async () => {
    const file = await expert.upload();
    const id = await expert.create(record({ avatar: [file] }));
    const { avatar }: Instruction = await (
      await lead.import(await expert.bytes(`instructions/${id}/export/zip`))
    ).json();
    await expert.status('DELETE', `instructions/${id}`);
    expect(await technician.status('GET', `files/get/${avatar[0]?.thumbnailId}`)).toBe(200);
  });

  test('that is unsound leaves nothing behind', async () => {
    const zip = await expert.bytes('instructions/filter-change/export/zip');
    const entries = unzipSync(zip);
    const manual = Object.keys(entries).at(-1)!;
    const without = (left: string) =>
      zipSync(Object.fromEntries(Object.entries(entries).filter(([name]) => name !== left)));
    const retyped = strFromU8(entries['instruction.json']!).replace('application/pdf', 'text/html');
    /** Its directory says that the last entry has `size` bytes, unpacked or packed. */
    function claiming(size: number, isPacked = false) {
      const lying = Buffer.from(zipSync(entries));
      lying.writeUInt32LE(size, lying.lastIndexOf('PK\u0001\u0002') + (isPacked ? 20 : 24));
      return lying;
    }
    const unsound = {
      'no zip': strToU8('Just a text that is long enough to end like a zip.'),
      'cut off': zip.subarray(2000),
      'no record': without('instruction.json'),
      'a file missing': without(manual),
      'a forbidden type': zipSync({ ...entries, 'instruction.json': strToU8(retyped) }),
      'too large': claiming(300 * 1024 * 1024),
      'larger than it says': claiming(10),
      'entries that overlap': claiming(zip.length, true),
    };

    const stored = async () => [await readdir(join(platform.folder, 'files')), await expert.list()];
    const before = await stored();
    for (const [fault, archive] of Object.entries(unsound)) {
      expect.soft([400, 415], fault).toContain((await expert.import(archive)).status);
    }
    expect(await stored()).toEqual(before);
  });
});

test.each([
  ['de', 'Ölwechsel'],
  ['ru', 'Замена масла'],
  ['vi', 'Thay dầu hộp số'],
  ['ja', 'オイル交換'],
  ['fa', 'روغن'],
  ['xx', 'Oil'],
])('a checklist in %s is readable', async (locale, title) => {
  const steps = [
    { title, done: true },
    { title: 'M8', done: false },
  ];
  const answer = await technician.send(
    'instructions/export/pdf',
    'POST',
    JSON.stringify({ title, steps, locale }),
  );
  const text = (await pagesOfPdf(await answer.arrayBuffer())).join('').normalize('NFKC');
  const t = texts[locale] ?? texts.en!;
  for (const words of [title, 'Tara Technician']) expect(text).toContain(words);
  // The date may hold the same number.
  const lines = text.split('\n').filter((line) => !line.includes(String(new Date().getFullYear())));
  const rowOf = (number: number) => lines.find((line) => line.split(' ').includes(String(number)));
  expect(rowOf(1)).toContain(t['pdfExport.table.yes']);
  expect(rowOf(2)).toContain(t['pdfExport.table.no']);
});
