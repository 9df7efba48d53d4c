// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import type { EditedInstruction, Instruction } from '../../../../protocol/instructions.ts';
import { startWidgets } from '../../../app/testing.ts';
import { createInstructionLock } from '../lock.ts';
import { anInstruction } from '../testing.tsx';
import { createInstructionEditorActions } from './editorActions.ts';
import { editorSlice } from './editorSlice.ts';

vi.mock(import('../../../../shared/pause.ts'), async (original) => ({
  ...(await original()),
  pause: async () => {},
}));

const NOTE = 'instructions.editor.instructionForm.popup.note.content';
const picture = (id: string) => ({ id, name: id, fileType: 'image' });

/** The parts of a server that count here: it locks, stores, and its answers may get lost. */
function playServer(stored: Instruction[] = []) {
  const server = {
    stored,
    holder: 'nobody',
    files: new Set(['cover', 'new']),
    saves: 0,
    /** The number of requests to come whose answers get lost. */
    lostAnswers: 0,
  };

  function answer(method: string, path: string, body?: { instruction: EditedInstruction | null }): unknown {
    const [family, id = '', step] = path.split('/');
    if (family === 'files') return server.files.delete(id) ? {} : 404;
    if (family !== 'instructions') return [];
    if (method === 'GET') return server.stored;
    if (!id) {
      server.saves++;
      server.stored.push(anInstruction(`made${server.stored.length}`, body!.instruction!));
      return {};
    }
    const instruction = server.stored.find(({ _id }) => _id === id);
    if (!instruction) return 404;
    if (step) {
      if (server.holder === 'a colleague') return 409;
      if (server.holder === 'a fault') return 500;
      server.holder = 'me';
      return instruction;
    }
    if (!body?.instruction) return {};
    if (server.holder !== 'me') return 409;
    server.saves++;
    Object.assign(instruction, body.instruction);
    server.holder = 'nobody';
    return {};
  }

  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit) => {
    const given = answer(
      method,
      new URL(address).pathname.replace('/api/', ''),
      body && JSON.parse(String(body)),
    );
    if (server.lostAnswers > 0) {
      server.lostAnswers--;
      throw new TypeError('Failed to fetch');
    }
    return typeof given === 'number' ? new Response('', { status: given }) : Response.json(given);
  });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  return server;
}

/** What the shell keeps, for one frame after the other. */
const kept = new Map<string, object>();
const keptWork = {
  names: () => [...kept.keys()],
  find: (name: string) => kept.get(name),
  keep: (name: string, work: object) => void kept.set(name, structuredClone(work)),
  drop: (name: string) => void kept.delete(name),
};

/** A frame of its own, as each page gets one. Without a press in the list, a call or a reload leads back to the editor. */
async function open(id?: string, isFromList = true) {
  const { widgets, shell } = startWidgets();
  shell.send('communication:data', { keptWork });
  if (id && isFromList) await widgets.service(createInstructionLock).acquire(id);
  if (isFromList) widgets.router.go('/editor');
  const editor = createInstructionEditorActions(widgets, id);
  const close = editor.open();
  await vi.waitFor(() => expect(editor.isReady.get()).toBe(true));
  return { ...editor, close, form: () => editorSlice.of(widgets.widgetsStore.getState()).instruction };
}

test('a new instruction survives its frame, and an edit of another one, until it is saved', async () => {
  const server = playServer([anInstruction('Valve')]);
  const first = await open();
  expect(first.steps.news?.()).toBeNull();
  first.changeTitle('Filter');
  first.addStep(0);

  const other = await open('Valve');
  other.changeTitle('Pump');
  expect(other.steps.tryCancel()).toBe(false);
  other.steps.tryCleanup();
  other.close();

  const again = await open();
  expect(again.steps.news?.()).toEqual({ question: 'restored' });
  expect(again.form().title.en).toBe('Filter');
  expect(await again.steps.save(false)).toBe(true);
  again.close();
  expect(server.stored.map(({ title }) => title.en)).toEqual(['Valve', 'Filter']);
  expect([...kept.keys()]).toEqual([]);
});

test('one whose answers get lost is made once, and keeps its files when the draft is given up', async () => {
  const server = playServer();
  const editor = await open();
  editor.changeTitle('Filter');
  editor.addStep(0);
  await editor.changeAvatar(picture('cover'));
  server.lostAnswers = Infinity;
  expect(await editor.steps.save(false)).toBe(`${NOTE}.unanswered`);
  server.lostAnswers = 0;

  const again = await open();
  again.steps.startOver?.();
  await vi.waitFor(() => expect(kept.size).toBe(0));
  expect([server.stored.length, [...server.files]]).toEqual([1, ['cover', 'new']]);

  editor.changeTitle('Oil filter');
  expect(await editor.steps.save(false)).toBe(true);
  expect(server.stored.map(({ title }) => title.en)).toEqual(['Oil filter']);
});

test('files of a draft that is given up go, also when its page is long gone', async () => {
  const server = playServer([anInstruction('Valve')]);
  const draft = await open();
  await draft.changeAvatar(picture('cover'));
  const edit = await open('Valve');
  await edit.changeAvatar(picture('new'));

  (await open()).steps.startOver?.();
  (await open('Valve')).steps.tryCleanup();
  await vi.waitFor(() => expect(server.files.size).toBe(0));
  expect(kept.size).toBe(0);
});

test('an update whose answer gets lost has succeeded', async () => {
  const server = playServer([anInstruction('Valve')]);
  const editor = await open('Valve');
  editor.changeTitle('Pump');
  server.lostAnswers = 1;
  expect(await editor.steps.save(false)).toBe(true);
  expect([server.saves, server.stored[0]!.title.en]).toEqual([1, 'Pump']);
});

test('an edit that is taken back after its answer got lost is taken back on the server too', async () => {
  const server = playServer([anInstruction('Valve')]);
  const editor = await open('Valve');
  editor.changeTitle('Pump');
  server.lostAnswers = Infinity;
  expect(await editor.steps.save(false)).toBe(`${NOTE}.unanswered`);
  expect(server.stored[0]!.title.en).toBe('Pump');
  server.lostAnswers = 0;
  editor.changeTitle('Valve');
  expect(await editor.steps.save(false)).toBe(true);
  expect(server.stored[0]!.title.en).toBe('Valve');
});

test('an edit goes on when its page comes back, and has its lock again', async () => {
  const server = playServer([anInstruction('Valve')]);
  (await open('Valve')).changeTitle('Pump');
  server.holder = 'nobody';
  const again = await open('Valve', false);
  expect([again.form().title.en, again.steps.news?.(), server.holder]).toEqual(['Pump', null, 'me']);
  again.steps.tryCleanup();
});

test('who has lost the lock saves all the same, unless somebody else is at work', async () => {
  const server = playServer([anInstruction('Valve')]);
  const editor = await open('Valve');
  editor.changeTitle('Pump');
  server.holder = 'a colleague';
  expect(await editor.steps.save(false)).toBe(`${NOTE}.beingEdited`);
  // A failure of the server doesn't say that a colleague is in the way.
  server.holder = 'a fault';
  expect(await editor.steps.save(false)).toBe(false);
  expect(editor.form().title.en).toBe('Pump');
  server.holder = 'nobody';
  expect(await editor.steps.save(false)).toBe(true);
  expect(server.stored[0]!.title.en).toBe('Pump');
});

test('what is written in an instruction that somebody deletes meanwhile becomes a new one only by choice', async () => {
  const server = playServer([{ ...anInstruction('Valve'), avatar: [picture('cover')] }]);
  const editor = await open('Valve');
  editor.changeTitle('Pump');
  server.stored.length = 0;
  expect(await editor.steps.save(false)).toBe('deleted');
  expect(server.stored).toEqual([]);
  expect(await editor.steps.save(false)).toBe(true);
  // Its picture went with the former one.
  expect(server.stored).toMatchObject([{ title: { en: 'Pump' }, avatar: [] }]);
  expect(kept.size).toBe(0);
});

test.each(['while it is open', 'while it is kept'])(
  'an edit takes in what somebody else has saved %s, and says so',
  async (when) => {
    const server = playServer([anInstruction('Valve')]);
    let editor = await open('Valve');
    editor.changeTitle('Pump');
    server.stored[0] = { ...server.stored[0]!, description: { en: 'By a colleague' } };
    if (when === 'while it is open') {
      server.holder = 'nobody';
      expect(await editor.steps.save(false)).toBe(`${NOTE}.merged`);
      expect(server.stored[0].title.en).toBe('Valve');
    } else {
      server.holder = 'nobody';
      editor = await open('Valve', false);
      expect(editor.steps.news?.()).toEqual({ note: `${NOTE}.merged` });
    }
    expect(await editor.steps.save(false)).toBe(true);
    expect(server.stored[0]).toMatchObject({ title: { en: 'Pump' }, description: { en: 'By a colleague' } });
  },
);

test('where two have changed the same, one chooses before the save, also after a reload', async () => {
  const server = playServer([anInstruction('Valve')]);
  const editor = await open('Valve');
  editor.changeTitle('Pump');
  editor.changeDescription('Mine');
  await editor.changeAvatar(picture('new'));
  const theirs = { title: { en: 'Turbine' }, description: { en: 'Theirs' }, avatar: [picture('cover')] };
  Object.assign(server.stored[0]!, theirs);
  server.holder = 'nobody';
  await editor.steps.save(false);
  expect(server.stored[0]).toMatchObject(theirs);
  editor.changeDescription('Mine, written on');

  const again = await open('Valve');
  const conflicts = again.steps.conflicts!();
  expect(conflicts.map(({ path, mine }) => [path.join('.'), mine])).toEqual([
    ['title.en', 'Pump'],
    ['description.en', 'Mine, written on'],
    ['avatar', [picture('new')]],
  ]);
  again.steps.choose!(conflicts.filter(({ path }) => path[0] !== 'description'));
  expect(again.steps.conflicts!()).toEqual([]);
  expect(await again.steps.save(false)).toBe(true);
  expect(server.stored[0]).toMatchObject({ ...theirs, description: { en: 'Mine, written on' } });
  expect([...server.files]).toEqual(['cover']);
});

test('what an earlier version has kept breaks nothing', async () => {
  playServer();
  kept.set('instruction new', { record: { title: { en: 'Filter' }, steps: null, tags: 3 } });
  const editor = await open();
  expect(editor.form()).toMatchObject({ title: { en: 'Filter' }, steps: [], locales: ['en'] });
  expect(editor.form()).not.toHaveProperty('tags');
  kept.clear();
});
