// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';

import { RequestError } from '../../../../shared/requests/RequestError.ts';
import { settle } from '../../../core/fakes.ts';
import { fromKim, ME, NEWEST, PEEK, testChat, UPLOAD, WITH_KIM } from '../testing.ts';
import { createAudioRecorder } from '../voice/audioRecorder.ts';
import { createChatDraft } from '../writing/draft.ts';
import { createConversation } from './conversation.ts';
import { createTyping } from './typing.ts';

const RULES = {
  images: { mimeTypes: ['image/png'], maxSize: 1 },
  videos: { mimeTypes: ['video/mp4'], maxSize: 20 },
  maxFileSize: 5,
};
const { signal } = new AbortController();

const picture = (name: string, bytes = 1) => new File([new Uint8Array(bytes)], name, { type: 'image/png' });
const useClock = () =>
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
const pageOf = (first: number, last: number) => ({
  docs: Array.from({ length: last - first + 1 }, (_, place) => fromKim(String(first + place))),
  count: 120,
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function reading(answers: Record<string, unknown>, anchor?: string) {
  const frame = await testChat({ answers });
  const conversation = createConversation(frame.shell, { _id: 'kim', anchor });
  conversation.open({ height: 700, isScrolledAway: () => true }, signal);
  await settle();
  function shown() {
    const { messages } = conversation.windowOf(conversation.reading.get());
    return `${messages[0]?._id}-${messages.at(-1)?._id}`;
  }
  async function scrollUp() {
    conversation.move('up');
    await settle();
    return shown();
  }
  return { ...frame, conversation, shown, scrollUp };
}

test('120 messages come in three pages, and the window moves by ten', async () => {
  const { scrollUp, requests } = await reading({
    [NEWEST]: pageOf(71, 120),
    'GET /api/chats/kim/messages?offset=50&limit=50': pageOf(21, 70),
    'GET /api/chats/kim/messages?offset=100&limit=50': pageOf(1, 20),
  });
  const windows = [];
  for (let turn = 0; turn < 10; turn++) windows.push(await scrollUp());
  expect(windows.join(' ')).toBe('71-120 61-110 51-100 41-90 31-80 21-70 21-70 11-60 1-50 1-50');
  expect(requests.filter(({ call }) => call.includes('/messages'))).toHaveLength(3);
});

test('a chat opens around its anchor; an arrival waits while the reader is elsewhere, else leads to the latest', async () => {
  const answers = {
    'GET /api/chats/kim/messages?limit=50&anchor=30': pageOf(5, 54),
    [NEWEST]: pageOf(73, 122),
  };
  const { conversation, receive, shown } = await reading(answers, '30');
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  receive('chat:message', fromKim('121'));
  expect([shown(), conversation.reading.get().unread]).toEqual(['5-54', 1]);

  hasFocus.mockReturnValue(true);
  dispatchEvent(new Event('focus'));
  await settle();
  expect([shown(), conversation.reading.get().unread]).toEqual(['5-54', 1]);
  receive('chat:message', fromKim('122'));
  await settle();
  expect([shown(), conversation.reading.get().unread]).toEqual(['73-122', 0]);
});

test('a photo that is stored takes its sender, who reads further up by now, nowhere', async () => {
  const { conversation, receive, scrollUp, shown } = await reading({ [NEWEST]: pageOf(71, 120) });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const photo = fromKim('', { _id: undefined, uuid: 'photo', from: ME });
  conversation.showOwn(photo);
  for (let turn = 0; turn < 2; turn++) await scrollUp();
  const before = shown();
  receive('chat:message', { ...photo, _id: '121' });
  expect([shown(), conversation.reading.get().unread]).toEqual([before, 0]);
});

test('a message below a question is not read until that is answered', async () => {
  const { shell, receive, bodies, answers, requests } = await testChat();
  const show = () => void shell.dialogs.show(() => null, {}, { multiple: true }).catch(() => {});
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  show();
  const [chat] = shell.dialogs.open.get();
  const life = new AbortController();
  createConversation(shell, WITH_KIM, chat!.id).open(
    { height: 700, isScrolledAway: () => false },
    life.signal,
  );
  await settle();
  show();
  receive('chat:message', fromKim('1'));
  expect(bodies('chat:message:user:state')).toEqual([]);
  answers['GET /api/chats'] = [{ ...WITH_KIM, unreadMessages: 1 }];
  requests.length = 0;
  shell.dialogs.open.get()[1]!.cancel();
  await settle();
  expect(requests.map(({ call }) => call)).toContain(NEWEST);
  receive('chat:message', fromKim('2'));
  expect(bodies('chat:message:user:state')).toHaveLength(1);
  life.abort();
});

test('a new line marks nothing read in a chat behind another window, until its reader is back', async () => {
  const { register, requests, answers } = await reading({ [PEEK]: pageOf(120, 120) });
  const asked = () => requests.splice(0).flatMap(({ call }) => (call.includes('/messages') ? call : []));
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  answers['GET /api/chats'] = [{ ...WITH_KIM, unreadMessages: 1 }];
  asked();
  await register();
  expect(asked()).toEqual([PEEK]);

  hasFocus.mockReturnValue(true);
  dispatchEvent(new Event('focus'));
  await settle();
  expect(asked()).toEqual([NEWEST]);
});

test('the server is told which messages were read, and of none behind another window', async () => {
  const docs = [
    fromKim('own', { from: ME }),
    fromKim('known', { states: [{ user: 'me', read: true }] }),
    fromKim('known by record', { states: [{ user: { _id: 'me' }, read: true }] }),
    fromKim('unread', {
      states: [
        { user: 'me', received: true },
        { user: 'lea', read: true },
      ],
    }),
  ];
  const { register, sent } = await reading({ [NEWEST]: { docs, count: 4 }, [PEEK]: { docs, count: 4 } });
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  await register();
  expect(sent.filter(([event]) => event === 'chat:message:user:read')).toMatchObject([
    ['chat:message:user:read', { from: { _id: 'me' }, body: ['unread'] }],
  ]);
});

test('typing is told once a second and taken back; that of somebody who is gone lapses', async () => {
  const { shell, service, receive, bodies } = await testChat();
  useClock();
  const typing = createTyping(shell, WITH_KIM);
  typing.listen(signal);
  service.setActiveChat('kim');
  receive('chat:message:user:typing', { chat: 'kim', user: 'Kim', typing: true });
  for (const key of ['Enter', 'a', 'b', 'c', 'd', 'e']) {
    typing.press(key);
    vi.advanceTimersByTime(500);
  }
  expect(typing.other.get()).toBe('Kim');
  vi.advanceTimersByTime(2000);
  expect(bodies('chat:message:user:typing').map((body) => body.typing)).toEqual([true, true, false]);
  expect(typing.other.get()).toBe('');
});

test('nothing that was written is lost: not to a refused file, a failed upload, its length, or a closed area', async () => {
  const answers = { 'GET /api/files/config': RULES, [UPLOAD]: new RequestError(422, { detail: 'infected' }) };
  const { shell, toasts, bodies } = await testChat({ answers });
  const draft = createChatDraft(shell, WITH_KIM, () => {});
  const small = picture('small.png');
  draft.showDropZone();
  await settle();
  await draft.attach([picture('large.png', 1024 * 1024 + 1), small]);
  draft.write('Look');
  draft.send();
  draft.write('And more');
  await settle();
  expect(draft.written.get()).toEqual({ text: 'Look\nAnd more', files: [small], isDropZoneVisible: true });
  expect(toasts()).toEqual([
    'large.png is too large. Allowed are 1 MB.',
    'That did not work. Please try again. (infected)',
  ]);

  draft.hideDropZone();
  draft.write('x'.repeat(1025));
  draft.send();
  await settle();
  const { text, files } = draft.written.get();
  expect([bodies('chat:message'), text.length, files]).toEqual([[], 1025, [small]]);
});

test('a chosen file is kept though the rules, which are asked for again on each new line, do not come', async () => {
  const { shell, answers, toasts } = await testChat({ answers: { 'GET /api/files/config': RULES } });
  const draft = createChatDraft(shell, WITH_KIM, () => {});
  await shell.fileService.getFileConfig();
  answers['GET /api/files/config'] = new RequestError(0);
  shell.fileService.getFileConfig(true).catch(() => {});
  const small = picture('small.png');
  await draft.attach([small]);
  expect([draft.written.get().files, toasts()]).toEqual([[small], []]);
});

test('a refused file is told the limit that stopped it', async () => {
  const { shell, toasts } = await testChat({ answers: { 'GET /api/files/config': RULES } });
  const draft = createChatDraft(shell, WITH_KIM, () => {});
  const film = new File([new Uint8Array(6 * 1024 * 1024)], 'film.mp4', { type: 'video/mp4' });
  // A picture may be pasted before the server has told its rules.
  await draft.attach([film, picture('none.png', 0)]);
  expect(toasts()).toEqual(['film.mp4 is too large. Allowed are 5 MB.\nnone.png is empty.']);
  expect(draft.written.get().files).toEqual([]);
});

class OneTypeRecorder extends EventTarget {
  static type = 'audio/ogg';
  static isTypeSupported = (type: string) => type === this.type;
  start = () => this.dispatchEvent(new Event('start'));
  stop() {
    this.dispatchEvent(Object.assign(new Event('dataavailable'), { data: new Blob(['sound']) }));
    this.dispatchEvent(new Event('stop'));
  }
}

test.each([
  ['audio/ogg', true, 'webm'],
  ['audio/mp4', true, 'm4a'],
  ['audio/odd', false, undefined],
])('a browser that records %s only is offered a microphone: %s', async (type, isOffered, ending) => {
  const { shell } = await testChat();
  OneTypeRecorder.type = type;
  vi.stubGlobal('MediaRecorder', OneTypeRecorder);
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: async () => ({ getTracks: () => [] }) } });
  const recorder = shell.service(createAudioRecorder);
  expect(recorder.isSupported()).toBe(isOffered);
  await recorder.record().catch(() => {});
  expect((await recorder.stop())?.name.split('.').at(-1)).toBe(ending);
});

test('every end of a recording gives the microphone back, and only its limit or Send sends it', async () => {
  const { shell, requests, toasts } = await testChat();
  const stop = vi.fn<() => void>();
  const getUserMedia = vi.fn(async () => ({ getTracks: () => [{ stop }] }));
  OneTypeRecorder.type = 'audio/ogg';
  vi.stubGlobal('MediaRecorder', OneTypeRecorder);
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  useClock();
  const { voice } = createChatDraft(shell, WITH_KIM, () => {});
  const uploads = () =>
    requests.flatMap(({ body }) => (body instanceof FormData ? [Object.fromEntries(body)] : []));

  getUserMedia.mockRejectedValueOnce(new Error('NotAllowedError'));
  await voice.recordVoice();
  expect(toasts()).toEqual([expect.stringContaining('microphone')]);

  void voice.recordVoice();
  voice.cancel();
  await settle();
  expect([stop.mock.calls.length, voice.seconds.get(), uploads()]).toEqual([1, null, []]);

  await voice.recordVoice();
  vi.advanceTimersByTime(300_000);
  await settle();
  expect([stop.mock.calls.length, voice.seconds.get()]).toEqual([2, null]);
  expect(uploads()).toMatchObject([{ type: 'voice', textContent: '', 'file[0]': { type: 'audio/ogg' } }]);
});

test("a photo that is taken after the sign-in has ended is nobody else's to send", async () => {
  let takePicture = (_address: string) => {};
  const takePhoto = () => new Promise<string>((resolve) => (takePicture = resolve));
  const { shell, requests } = await testChat({ host: { takePhoto } });
  shell.fileService.fileURLToBlob = async () => new Blob(['photo']);
  const uploads = () => requests.filter(({ call }) => call === UPLOAD).length;
  for (const isSignedOut of [false, true]) {
    const sending = createChatDraft(shell, WITH_KIM, () => {}).sendPhoto();
    if (isSignedOut) shell.broadcasts.send('AUTH:RESET');
    takePicture('photo.jpeg');
    await sending;
    await settle();
    expect(uploads()).toBe(1);
  }
});
