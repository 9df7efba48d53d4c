// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { createChatActions } from './chatActions.ts';
import { createOutbox } from './outbox.ts';
import { fromKim, ME, PEEK, testChat, UPLOAD, WITH_KIM } from './testing.ts';
import { createAudioRecorder } from './voice/audioRecorder.ts';
import { createChatDraft } from './writing/draft.ts';
import { createDrafts } from './writing/drafts.ts';

const chat = { _id: 'kim', name: 'Kim' };
const voice = () => new File(['x'], 'voice-recording-1-me.webm');

afterEach(() => vi.useRealTimers());

async function testOutbox(situation: Parameters<typeof testChat>[0] = {}) {
  const frame = await testChat(situation);
  const outbox = frame.shell.service(createOutbox);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  return {
    ...frame,
    outbox,
    write: (textContent: string) => outbox.sendChatMessage({ chat, textContent }),
    left: () => frame.bodies('chat:message').map(({ textContent }) => textContent),
    uploads: () => frame.requests.filter(({ call }) => call === UPLOAD).length,
    states: () => outbox.letters.get().map(({ message, status }) => `${message.textContent} ${status}`),
    async pass(seconds: number) {
      await vi.advanceTimersByTimeAsync(seconds * 1000);
      await settle();
    },
  };
}

test('what lost lines may have swallowed leaves again until it is confirmed, in order, unless the server has it', async () => {
  const { shell, receive, register, answers, outbox, write, left, states } = await testOutbox();
  const [confirmed, stored, lost] = ['confirmed', 'stored', 'lost'].map(write);
  await settle();
  receive('chat:message:server:received', { uuid: confirmed!.uuid, id: '1' });
  shell.app.trigger('disconnect');
  write('offline');
  shell.service(createChatActions).forwardChatMessage(fromKim('forwarded'), [chat]);
  answers[PEEK] = { docs: [null, { _id: '2', uuid: stored!.uuid }] };
  await settle();
  expect(left()).toHaveLength(3);

  for (let drop = 0; drop < 4; drop++) {
    await register();
    expect(left().slice(3 + 3 * drop)).toEqual(['lost', 'offline', 'forwarded']);
    shell.app.trigger('disconnect');
  }
  answers[PEEK] = { docs: [{ _id: '3', uuid: lost!.uuid }] };
  for (const { message } of outbox.letters.get().slice(1))
    receive('chat:message:server:received', { uuid: message.uuid, id: '4' });
  await register();
  expect([left().length, states()]).toEqual([15, []]);
});

test('a text that dying lines swallow without a word is not given up', async () => {
  const { shell, register, write, pass, states } = await testOutbox();
  write('The valve leaks');
  for (let death = 0; death < 4; death++) {
    await pass(11);
    shell.app.trigger('disconnect');
    await register();
  }
  expect(states()).toEqual(['The valve leaks sent']);
});

test('what is not sent yet returns to its author, and to nobody else', async () => {
  const { shell, register, write, left } = await testOutbox();
  shell.app.trigger('disconnect');
  write('mine');
  shell.broadcasts.send('AUTH:RESET');
  shell.auth.setCurrentUser({ ...ME, _id: 'other' });
  await register();
  expect(left()).toEqual([]);
  shell.auth.setCurrentUser(ME);
  await register();
  expect(left()).toEqual(['mine']);
});

test.each([
  ['says nothing', { docs: [] }, ['Hello', 'Hello', 'Hello'], ['Hello refused']],
  ['gives no answer', 503, ['Hello'], ['Hello doubtful']],
  ['no longer knows the author', 403, ['Hello'], []],
])('a message to a server that %s is not forgotten', async (_, answer, sent, states) => {
  const frame = await testOutbox({ answers: { [PEEK]: answer } });
  frame.write('Hello');
  for (let minute = 0; minute < 2; minute++) await frame.pass(60);
  expect([frame.left(), frame.states()]).toEqual([sent, states]);
  expect(frame.toasts()).toEqual(answer === 503 ? [] : ['Not sent to Kim: Hello']);
});

test('an upload that fails on a line that stands is tried again by itself, and once the server has it no more', async () => {
  const { outbox, answers, pass, uploads, states } = await testOutbox({ answers: { [UPLOAD]: 503 } });
  const send = () => outbox.sendChatMessage({ chat, type: 'voice', textContent: 'v', files: [voice()] });
  send();
  await pass(11);
  expect([uploads(), states()]).toEqual([1, ['v doubtful']]);
  await pass(6);
  expect(uploads()).toBe(2);

  // This server tells no ids of uploads, and its answer got lost.
  const attachments = [{ file: 'f', filename: voice().name }];
  answers[PEEK] = {
    docs: [fromKim('1', { from: ME, textContent: 'v', attachments, dateTime: Date.now() + 1 })],
  };
  await pass(11);
  expect([uploads(), states()]).toEqual([2, []]);

  answers[PEEK] = { docs: [] };
  send();
  await settle();
  outbox.giveUp(outbox.letters.get()[0]!);
  await pass(60);
  expect([uploads(), states()]).toEqual([3, []]);
});

test('a text does not overtake the photo before it, unless that takes long, nor wait for another chat', async () => {
  const { outbox, answers, write, left, pass, states } = await testOutbox();
  const { answer, arrive } = lateAnswer();
  answers[UPLOAD] = () => answer;
  outbox.sendChatMessage({ chat, textContent: 'photo', files: [voice()] });
  write('this screw');
  outbox.sendChatMessage({ chat: { _id: 'lea' }, textContent: 'to Lea' });
  await settle();
  expect([left(), states()[1]]).toEqual([['to Lea'], 'this screw waiting']);
  await arrive({});
  await settle();
  expect(left()).toEqual(['to Lea', 'this screw']);

  answers[UPLOAD] = () => lateAnswer().answer;
  outbox.sendChatMessage({ chat, textContent: 'video', files: [voice()] });
  write('Stop it!');
  await pass(6);
  expect(left().at(-1)).toBe('Stop it!');
});

test('a refused recording waits for its author; refused files return to where one of them can be taken out', async () => {
  const refusal = new RequestError(422, { detail: 'infected' });
  const { shell, outbox, answers, states, toasts } = await testOutbox({ answers: { [UPLOAD]: refusal } });
  outbox.sendChatMessage({ chat, type: 'voice', textContent: 'v', files: [voice()] });
  outbox.sendChatMessage({ chat, textContent: 'Look', files: [voice()] });
  await settle();
  expect([states(), toasts()]).toEqual([['v refused'], Array(2).fill(expect.stringContaining('(infected)'))]);
  expect(shell.service(createDrafts).of('kim').get()).toMatchObject({ text: 'Look', files: [{ size: 1 }] });

  answers[UPLOAD] = {};
  outbox.tryAgain(outbox.letters.get()[0]!);
  await settle();
  expect(states()).toEqual([]);
});

test('what somebody was saying as a call took the chat away waits there as a voice message', async () => {
  const { shell, outbox } = await testOutbox();
  const file = new File(['x'], 'voice.webm', { type: 'audio/webm' });
  Object.assign(shell.service(createAudioRecorder), { record: async () => {}, stop: async () => file });
  const draft = createChatDraft(shell, WITH_KIM, () => {});
  await draft.voice.recordVoice();
  await draft.keepVoice();
  expect([outbox.letters.get(), draft.written.get().files]).toEqual([[], [file]]);
  draft.send();
  expect(outbox.letters.get()[0]?.message).toMatchObject({ type: 'voice', files: [file] });
});

test('who is put out of a group that is not open reads what was lost with it', async () => {
  const group = { ...WITH_KIM, type: 'group', name: 'Night shift' };
  const { shell, receive, toasts } = await testChat({ answers: { 'GET /api/chats': [group] } });
  shell.service(createDrafts).of('kim').set({ text: 'Half a', files: [], isDropZoneVisible: false });
  receive('chat:closed', { chat: 'kim' });
  await vi.waitFor(() => expect(toasts()).toEqual(['Not sent to Night shift: Half a']));
  expect(await shell.keptWork.isEmpty()).toBe(true);
});
