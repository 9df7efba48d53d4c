// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';

import { UNZOOMED } from '../collaboration/zoom/zoomEngine.ts';
import { DEFAULTS } from './messages.ts';
import { startCall, type Member } from './testing.ts';

vi.mock('./pictures.ts', () => ({
  emptyPicture: () => 'data:image/png;base64,empty',
  loadPicture: async () => Object.assign(new Image(), { width: 640, height: 480 }),
}));

beforeAll(() => import('./dialog/showBoard.ts'), 60_000);
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  return () => vi.useRealTimers();
});

const SHAPE = { formName: 'text', ...DEFAULTS.text } as const;

type Call = ReturnType<typeof startCall>;

/** The ways to a board that all members have. */
const WAYS: Record<string, (call: Call, member: Member) => Promise<void> | void> = {
  'a snapshot': (call) => call.openForAll('a.jpg'),
  'a shared picture': (_, { shell }) =>
    shell.callControl.startModule('whiteboard', { data: 'https://server.example/api/files/f1' }),
  'an empty board': (_, { shell }) => shell.broadcasts.send('callControl:START:whiteboard:empty', undefined),
};
const ways = Object.keys(WAYS);

async function onBoard(way: string, server?: Parameters<typeof startCall>[0]) {
  const call = startCall(server);
  const ann = await call.enter('ann');
  const bob = await call.enter('bob');
  const cay = await call.enter('cay');
  await WAYS[way]!(call, ann);
  await call.rests();
  return { call, ann, bob, cay };
}

test.each(ways)('who draws at the same moment on %s has the same list, and the same undo', async (way) => {
  const { call, ann, bob, cay } = await onBoard(way);
  for (const { line } of [ann, bob]) line.isSlow = true;
  ann.draw('a1', 'a2');
  bob.draw('b');
  expect(call.boards()).toEqual(['a1 a2', 'b', '']);
  for (const { line } of [ann, bob]) line.isSlow = false;
  await call.passes();
  expect(new Set(call.boards())).toEqual(new Set(['a1 a2 b']));
  cay.session()!.undoDrawing();
  await call.passes();
  expect(call.boards()).toEqual(['a1 a2', 'a1 a2', 'a1 a2']);
});

test.each(ways)('%s stays while its line is lost, and has what each side drew meanwhile', async (way) => {
  const { call, ann, bob } = await onBoard(way);
  ann.draw('a');
  await call.passes();
  bob.line.isDead = true;
  bob.draw('b1');
  bob.session()!.undoDrawing();
  bob.draw('b2');
  ann.draw('c');
  await call.passes();
  expect(call.boards()).toEqual(['a c', 'a b2', 'a c']);
  const open = bob.session();
  await bob.comeBack(() => {
    bob.draw('b3');
    bob.session()!.syncZoom(UNZOOMED);
  });
  await call.rests();
  expect(call.boards()).toEqual(Array(3).fill('a c b2 b3'));
  expect(bob.session()).toBe(open);
  expect(ann.session()!.receivedZoom.get()).toBeUndefined();

  for (const { line } of call.members) line.isDead = true;
  ann.draw('d');
  await call.passes();
  for (const member of call.members) await member.comeBack();
  await call.rests();
  expect(call.boards()).toEqual(Array(3).fill('a c b2 b3 d'));
});

test.each(ways)('who joins %s later, or was away for long, has all of it', async (way) => {
  const { call, ann, bob } = await onBoard(way, { bringsMissed: false });
  ann.draw('a', 'b');
  ann.session()!.undoDrawing();
  await call.passes();
  bob.line.isDead = true;
  ann.draw('c', 'd');
  ann.session()!.undoDrawing();
  await call.rests();
  const dee = await call.enter('dee');
  ann.draw('e');
  await bob.comeBack();
  await call.rests();
  dee.draw('f');
  await call.passes();
  bob.session()!.undoDrawing();
  await call.rests();
  expect(call.boards()).toEqual(['a c e', 'a c e', 'a c e', 'a c e']);
});

test.each(ways)('%s that is closed on a dead line closes for all, and stays closed', async (way) => {
  const { call, bob } = await onBoard(way);
  bob.line.isDead = true;
  bob.session()!.closeWhiteboard();
  await call.passes();
  await bob.comeBack();
  await call.rests();
  expect(call.boards()).toEqual([undefined, undefined, undefined]);
});

test.each(ways.slice(1))('who lost %s alone and opens it again has what the others have', async (way) => {
  const { call, ann, bob } = await onBoard(way);
  ann.draw('a');
  await call.passes();
  bob.shell.dialogs.cancelAll();
  await call.passes();
  await WAYS[way]!(call, bob);
  await call.passes();
  bob.draw('b');
  await call.rests();
  expect(call.boards()).toEqual(['a b', 'a b', 'a b']);
});

test.each([
  ['undo', 'undoDrawing', 'a1 c'],
  ['clearing', 'clearWhiteboard', 'c'],
] as const)(
  '%s that comes late takes away what was seen, and nothing that others drew meanwhile',
  async (_, act, left) => {
    const { call, ann, bob, cay } = await onBoard('an empty board');
    ann.draw('a1', 'a2');
    await call.passes();
    for (const { line } of [ann, bob]) line.isDead = true;
    ann.session()![act]();
    bob.session()![act]();
    cay.draw('c');
    await call.passes();
    await ann.comeBack();
    await bob.comeBack();
    await call.rests();
    expect(call.boards()).toEqual([left, left, left]);
  },
);

test.each([
  ['both lines are slow', [0, 1], 0],
  ['the first line is slow', [0], 0],
  ['the second line is slow', [1], 0],
  ['both lines are slow for long', [0, 1], 10_000],
])('of two boards that are opened at the same moment all have the same one: %s', async (_, slow, time) => {
  const { call, ann, bob } = await onBoard('a snapshot');
  const lines = slow.map((place) => call.members[place]!.line);
  for (const line of lines) line.isSlow = true;
  WAYS['an empty board']!(call, ann);
  WAYS['a shared picture']!(call, bob);
  await vi.advanceTimersByTimeAsync(time);
  ann.draw('a');
  bob.draw('b');
  await call.passes();
  for (const line of lines) line.isSlow = false;
  await call.rests();
  expect(call.boards()).toEqual(['a', 'a', 'a']);
});

test('a server that sends nobody their own messages back leaves the board as it was: nothing is sent twice', async () => {
  const { call, ann, bob } = await onBoard('an empty board', { echoes: false });
  ann.draw('a');
  await call.passes();
  bob.draw('b');
  await call.passes();
  ann.session()!.undoDrawing();
  await call.passes();
  expect(call.boards()).toEqual(['a', 'a', 'a']);
  await bob.comeBack();
  await call.rests();
  ann.draw('c');
  await call.passes();
  expect(call.boards()).toEqual(['a c', 'a c', 'a c']);
});

/** An older client, which applies its own steps at once, and the others' as they come. */
function olderClient(call: Call) {
  const shapes: string[] = [];
  const take = (body: any) => {
    if (body.message === 'DRAW') shapes.push(body.shape.text);
    if (body.message === 'UNDO') shapes.pop();
  };
  const old = call.join('old@example.com', ({ method, body }) => {
    if (method === 'INVITE') shapes.length = 0;
    else take(body);
  });
  return {
    shapes,
    do(body: object) {
      take(body);
      old.broadcast('MESSAGE', body);
    },
    invite: (data: string) => {
      shapes.length = 0;
      old.broadcast('INVITE', { data });
    },
  };
}

test('an older client sees and draws the same, also after it has lost the board alone', async () => {
  const { call, ann, bob } = await onBoard('an empty board');
  const old = olderClient(call);
  const text = (word: string) => ({ message: 'DRAW', shape: { formName: 'text', text: word } });
  old.invite('data:image/png;base64,other');
  await call.rests();
  ann.draw('a');
  await call.passes();
  old.do(text('o1'));
  old.do(text('o2'));
  await call.passes();
  bob.session()!.undoDrawing();
  await call.passes();
  expect([old.shapes.join(' '), ...call.boards()]).toEqual(Array(4).fill('a o1'));

  const dee = await call.enter('dee');
  await call.rests();
  old.do({ message: 'UNDO' });
  dee.draw('d');
  await call.passes();
  expect([old.shapes.join(' '), ...call.boards()]).toEqual(Array(5).fill('a d'));

  old.invite('data:image/png;base64,other');
  await call.rests();
  old.do(text('new'));
  await call.passes();
  expect([old.shapes.join(' '), ...call.boards()]).toEqual(Array(5).fill('new'));
});

/** Random numbers that are the same in each run. */
function dice(seed: number) {
  let last = seed;
  return (sides: number) => {
    last = (last * 48_271) % 2_147_483_647;
    return last % sides;
  };
}

test.each([1, 2, 3, 4, 5, 6])(
  'whatever three do on whatever lines, all end with the same (walk %s)',
  async (seed) => {
    const roll = dice(seed * 7919);
    const { call } = await onBoard(ways[seed % ways.length]!, { bringsMissed: seed % 2 === 0 });
    for (let step = 0; step < 60; step += 1) {
      const member = call.members[roll(3)]!;
      const session = member.session();
      const choice = roll(12);
      if (choice < 5) session?.sendDrawing({ ...SHAPE, text: `${step}` });
      else if (choice === 5) session?.undoDrawing();
      else if (choice === 6) session?.redoDrawing();
      else if (choice === 7 && step % 3 === 0) session?.clearWhiteboard();
      else if (choice === 8) member.line.isSlow = !member.line.isSlow;
      else if (choice === 9) member.line.isDead = true;
      else if (choice === 10 && member.line.isDead) await member.comeBack();
      else if (choice === 11) await call.rests();
      else await call.passes();
    }
    for (const member of call.members) await member.comeBack();
    await call.rests();
    const [first, ...others] = call.boards();
    expect(first).toBeTypeOf('string');
    expect(others).toEqual([first, first]);
  },
);
