// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';

import type { DecryptionTask } from '../../../media/recordings/cipherMessages.ts';
import { decryptChunks } from '../../../media/recordings/decryptChunks.ts';
import { isAtWork } from '../../core/askBeforeReload.ts';
import { fakeFrame, lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import plugin from './plugin.ts';
import { createRecordingUploadService } from './recordingUploadService.ts';
import { createRecordService } from './recordService.ts';
import { fakeRecordings, OWNER } from './testing.ts';

const workers = vi.hoisted(() => new Set<object>());

vi.mock('../../../media/recordings/cipherWorker.ts?worker&inline', () => ({
  default: class extends EventTarget {
    postMessage(task: DecryptionTask) {
      workers.add(this);
      const answer = (data: object) =>
        workers.has(this) && this.dispatchEvent(new MessageEvent('message', { data }));
      decryptChunks(task).then(
        (result) => answer({ result }),
        (failure) => answer({ failure }),
      );
    }
    terminate = () => workers.delete(this);
  },
}));
vi.mock('../../../shared/pause.ts', () => ({ pause: vi.fn(async () => {}) }));

afterEach(() => void vi.restoreAllMocks());

const START = 'GET /api/recording/upload/start/r';
const POST = 'POST /api/recording/';

/** Starts with a server that counts what it takes. `refuse` may answer a request in its place. */
async function start(refuse: (index: number) => unknown = () => undefined) {
  const database = fakeRecordings();
  let chunks = 0;
  const made = await testShell({
    user: OWNER,
    plugins: [plugin],
    answers: {
      [START]: () => ({ chunks }),
      [POST]: async () => (await refuse(chunks)) ?? void (chunks = Math.min(chunks + 1, 3)),
    },
  });
  const recording = await database.add('r', ['one', 'twö', 'three'], { isEncrypted: true });
  return {
    ...made,
    ...database,
    recording,
    service: made.shell.service(createRecordService),
    uploads: made.shell.service(createRecordingUploadService).uploads,
    bodies: () => Promise.all(made.requests.flatMap(({ body }) => (body instanceof Blob ? body.text() : []))),
    toasts: () => made.said.mock.calls.map(([{ text }]) => text),
  };
}

test("lists only what the user's key opens as theirs, with the chunks that are really there", async () => {
  const { add, service } = await start();
  await add('plain', ['a']);
  await add('of another', ['a'], { ownerId: 'you' });
  await add('under another key', ['a'], { key: 'lost' });
  expect(await service.getAllLocalRecordings()).toMatchObject([
    { id: 'r', chunkLength: 3, localeCreated: expect.stringContaining('2024') },
    { id: 'plain', chunkLength: 1 },
  ]);
});

test('no key is invented into the user record, and one from the bridge counts at once', async () => {
  const { service, shell } = await start();
  shell.auth.setCurrentUser({ ...OWNER, encryptionKey: undefined });
  expect(await service.getAllLocalRecordings()).toEqual([]);
  expect(shell.auth.getCurrentUser().encryptionKey).toBeUndefined();

  const { frame, say } = fakeFrame();
  shell.rcMessenger.register(frame);
  say('update:encryptionKey', 'key');
  expect(await service.getAllLocalRecordings()).toHaveLength(1);
});

test('jobs decrypt side by side; a cancelled one and a damaged one settle, and no worker stays', async () => {
  const { add, chunks, recording, records, service } = await start();
  const damaged = await add('damaged', ['a', 'b'], { isEncrypted: true });
  chunks.get('damaged')?.splice(1, 1, 'rubbish');
  const life = new AbortController();
  const jobs = Promise.allSettled([
    service.getRecordingData(recording).then((media) => media.text()),
    service.getRecordingData(recording, life.signal),
    service.getRecordingData(damaged),
    service.decryptAndPersistRecordingInServer(recording),
  ]);
  await settle();
  life.abort();
  expect(await jobs).toMatchObject([
    { value: 'onetwöthree' },
    { status: 'rejected' },
    { status: 'rejected' },
    { value: true },
  ]);
  expect([workers.size, records.has('damaged')]).toEqual([0, true]);
});

test.each([true, false])(
  'a long recording (encrypted: %s) is joined whole and in order',
  async (isEncrypted) => {
    const { add, service } = await start();
    const pieces = Array.from({ length: 95 }, (_, place) => `${place}ÿ`);
    const media = await service.getRecordingData(await add('long', pieces, { isEncrypted }));
    expect(await media.text()).toBe(pieces.join(''));
  },
);

test('an upload sends the plain chunks, repeats a refused one up to its last try, closes, and only then deletes', async () => {
  const refusals = [undefined, 503, 503, 503];
  const { bodies, records, service, shell, toasts } = await start(() => refusals.shift());
  const call = vi.spyOn(shell.http, 'call');
  expect(await service.persistRecordingInServerById('r')).toBe(true);
  expect(await bodies()).toEqual(['one', 'twö', 'twö', 'twö', 'twö', 'three', '']);
  expect(call.mock.lastCall?.[1]).toMatchObject({
    headers: {
      'x-file-id': 'r',
      'x-file-name': 'r.webm',
      'x-call-id': 'call',
      'x-start-chunk': '3',
      'x-file-size': '11',
      'x-chunk-length': '3',
      'x-recording-length': '6000',
      'x-owner-id': 'me',
    },
  });
  expect([toasts(), records.size]).toEqual([['service.record.upload.success'], 0]);
});

test('an upload outlasts a line that is away, for seconds or for long', async () => {
  const { answers, bodies, service, shell, toasts } = await start();
  const tell = answers[START] as () => object;
  const misses = [undefined, 503, 503, 503, 503];
  answers[START] = () => (!shell.line.isUp.get() ? 503 : (misses.shift() ?? tell()));
  shell.app.trigger('disconnect');
  const upload = service.persistRecordingInServerById('r');
  await settle();
  expect([await bodies(), toasts()]).toEqual([[], []]);
  shell.app.trigger('register');
  expect(await upload).toBe(true);
  expect(await bodies()).toEqual(['one', 'twö', 'three', '']);
});

test.each<[string, (index: number) => unknown, number]>([
  ['the closing request is refused', (index) => (index === 3 ? 500 : undefined), 3 + 4],
  ['a page answers the closing request', (index) => (index === 3 ? '<html>' : undefined), 3 + 4],
  ['a chunk is taken and never counted', () => ({}), 4],
  ['a chunk is refused for good', () => 403, 1],
])('gives up and keeps the recording when %s', async (_, refuse, requests) => {
  const { bodies, records, service, toasts, uploads } = await start(refuse);
  expect(await service.persistRecordingInServerById('r')).toBe(false);
  expect(await bodies()).toHaveLength(requests);
  expect([toasts(), records.size, uploads.get().size]).toEqual([['service.record.upload.error'], 1, 0]);
});

test.each(['stop', 'sign-out'])('a %s during the closing request ends it without a word', async (way) => {
  const closing = lateAnswer();
  const { bodies, records, service, shell, toasts, uploads } = await start((index) =>
    index === 3 ? closing.answer : undefined,
  );
  const upload = service.persistRecordingInServerById('r');
  await expect.poll(bodies).toHaveLength(4);
  expect([uploads.get().get('r')?.percent, isAtWork()]).toEqual([67, true]);
  if (way === 'stop') await service.stopUpload('r');
  else shell.broadcasts.send('AUTH:RESET');
  closing.arrive({});
  expect([await upload, toasts(), records.size, isAtWork()]).toEqual([false, [], 1, false]);
  await expect(service.stopUpload('r')).rejects.toThrow('already been stopped');
});

async function asked() {
  const made = await testShell({ user: OWNER, plugins: [plugin], page: 'conference' });
  await made.enterCall('call');
  async function hear(body: unknown, module = 'recordingOptIn') {
    made.receive('callControl:callMessage', {
      from: { id: 'you', name: 'Kim' },
      callID: 'call',
      method: 'MESSAGE',
      module,
      body,
    });
    await settle();
  }
  await hear({ action: 'REQUEST' });
  const { callControl, dialogs } = made.shell;
  return {
    ...made,
    hear,
    question: dialogs.open.get()[0]?.content.props as Record<'close' | 'cancel', () => void>,
    outcome: () => ({
      isRequesting: callControl.isOtherClientRequestingRecording.get(),
      isAsking: dialogs.isOpen(),
      answers: made.sent
        .filter(([event]) => event === 'callControl:broadcastCallMessage')
        .map(([, message]) => message),
    }),
  };
}

test.each([
  ['close', true],
  ['cancel', false],
] as const)('the answer to a request for consent (%s) goes to the others', async (how, optin) => {
  const { hear, outcome, question } = await asked();
  question[how]();
  await settle();
  const answer = { module: 'recordingOptIn', body: { action: 'RESPONSE', optin, user: { id: 'me@x.de' } } };
  expect(outcome()).toMatchObject({ isRequesting: optin, answers: [answer] });
  await hear('stoppedRecording', 'conference');
  expect(outcome().isRequesting).toBe(false);
});

test("the question ends unanswered with another's refusal, and with the call", async () => {
  const { hear, outcome, said, shell } = await asked();
  const over = { isRequesting: false, isAsking: false, answers: [] };
  await hear({ action: 'RESPONSE', optin: true });
  expect(outcome()).toMatchObject({ isRequesting: true, isAsking: true });
  await hear({ action: 'RESPONSE', optin: false, user: { name: 'Kim' } });
  expect(outcome()).toEqual(over);
  expect(said).toHaveBeenCalledWith({ text: 'views.conference.notification.recordingDeclinedKim' });

  await hear({ action: 'REQUEST' });
  shell.broadcasts.send('callControl:callEnded', 'callEnded');
  await settle();
  expect(outcome()).toEqual(over);
});
