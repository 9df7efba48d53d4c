// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { createChatActions } from './chatActions.ts';
import { createChatDialogs, loadChatDialog } from './chatDialogs.ts';
import { fromKim, KIM, ME, testChat, WITH_KIM } from './testing.ts';
import { UnreadBadge } from './UnreadBadge.tsx';

test('the badge sums the chats that can be shown, and says 99+ for more', async () => {
  const chats = [{ ...WITH_KIM, unreadMessages: 150 }, { ...WITH_KIM, type: 'odd', unreadMessages: 7 }, null];
  const { service, show } = await testChat({ answers: { 'GET /api/chats': chats } });
  expect([service.chats.unread.get(), show(<UnreadBadge />).container.textContent]).toEqual([150, '99+']);
});

test('an arrival is acknowledged by where it arrives, and counts only when nobody saw it', async () => {
  const { service, receive, sent } = await testChat();
  receive('chat:message', fromKim('1'));
  receive('chat:message', fromKim('2', { states: [{ user: { _id: 'me' }, received: true }] }));
  receive('chat:message', fromKim('2', { states: [{ user: { _id: 'me' }, received: true }] }));
  receive('chat:message', fromKim('own upload', { from: ME }));
  receive('chat:message', null);
  service.setActiveChat('kim');
  receive('chat:message', fromKim('3'));
  expect(sent.filter(([event]) => event.startsWith('chat:'))).toMatchObject([
    ['chat:message:user:received', { from: { _id: 'me' }, body: ['1'] }],
    ['chat:message:user:state', { body: ['3'] }],
  ]);
  expect(service.chats.unread.get()).toBe(2);
});

test('a burst of changes asks for the list twice, and its last answer counts', async () => {
  const { service, requests, answers } = await testChat();
  requests.length = 0;
  for (let change = 0; change < 100; change++) service.chats.refresh();
  answers['GET /api/chats'] = [{ ...WITH_KIM, unreadMessages: 100 }];
  await settle();
  expect([requests.length, service.chats.unread.get()]).toEqual([2, 100]);
});

test('a group that is made while the list is under way stays in it', async () => {
  const { service, shell, answers } = await testChat();
  let answer = (_chats: object[]) => {};
  answers['GET /api/chats'] = () => new Promise<object[]>((resolve) => (answer = resolve));
  service.chats.refresh();
  answers['POST /api/chats'] = { _id: 'hall', type: 'group', name: 'Hall', participants: [{ user: ME }] };
  const group = { type: 'group', name: 'Hall', description: '', participants: [] } as const;
  await shell.service(createChatActions).getGroupChatWithPartners(group);
  answer([WITH_KIM]);
  await settle();
  expect(service.chats.list.get().map(({ _id }) => _id)).toEqual(['kim', 'hall']);
});

test.each([
  ['mute', true],
  ['mute', false],
  ['leavegroup', true],
  ['leavegroup', false],
] as const)(
  'an answer to %s that got lost is no failure when the server has done it: %s',
  async (action, isDone) => {
    const group = { ...WITH_KIM, type: 'group', isMuted: false };
    const { shell, answers, bodies } = await testChat({ answers: { 'GET /api/chats': [group] } });
    answers[`POST /api/chats/kim/actions/${action}`] = () => {
      if (isDone) answers['GET /api/chats'] = action === 'mute' ? [{ ...group, isMuted: true }] : [];
      return new RequestError(0);
    };
    const { leaveChat, toggleMute } = shell.service(createChatActions);
    const ending = (action === 'mute' ? toggleMute : leaveChat)('kim').then(
      () => true,
      () => false,
    );
    expect(await ending).toBe(isDone);
    await settle();
    expect(bodies('chat:message')).toHaveLength(isDone && action === 'leavegroup' ? 1 : 0);
  },
);

test('a message is taken back although the answer got lost, or another device was faster', async () => {
  const { shell, answers } = await testChat();
  const { deleteChatMessage } = shell.service(createChatActions);
  const request = 'DELETE /api/chats/kim/messages/1';
  answers[request] = () => {
    answers[request] = 404;
    return new RequestError(0);
  };
  await deleteChatMessage(WITH_KIM, '1');
  await deleteChatMessage(WITH_KIM, '1');
  answers[request] = 403;
  await expect(deleteChatMessage(WITH_KIM, '1')).rejects.toThrow('403');
});

test('whoever may not leave a group, since it was given to them meanwhile, sees that it is theirs', async () => {
  const group = { ...WITH_KIM, type: 'group', owner: KIM };
  const { shell, service, answers } = await testChat({ answers: { 'GET /api/chats': [group] } });
  answers['GET /api/chats'] = [{ ...group, owner: ME }];
  answers['POST /api/chats/kim/actions/leavegroup'] = 403;
  await expect(shell.service(createChatActions).leaveChat('kim')).rejects.toThrow('403');
  expect(service.chats.find('kim')?.owner).toEqual(ME);
});

test('forwarded copies have ids of their own, and nothing of the delivery of the original', async () => {
  const { shell, bodies } = await testChat();
  const original = fromKim('1', { uuid: 'u', states: [], metadata: { globalState: { userRead: true } } });
  shell.service(createChatActions).forwardChatMessage(original, [{ _id: 'a' }, { _id: 'b' }]);
  await settle();
  const [one, other] = bodies('chat:message');
  expect(one).toMatchObject({ chat: { _id: 'a' }, from: { _id: 'me' }, isForwarded: true });
  expect([one?._id, one?.states, one?.metadata]).toEqual([undefined, undefined, { originalMessage: '1' }]);
  expect(new Set([original.uuid, one?.uuid, other?.uuid]).size).toBe(3);
});

test("a notification opens the whole chat, unless the partner's team has none; it closes for a page and with the feature", async () => {
  const { shell, answers, receive, toasts } = await testChat({ user: { ...ME, team: 'own' } });
  const open = () => shell.service(createChatDialogs).openChatDialogWithMessage(fromKim('1'));
  answers['GET /api/features/enabled/chat/field'] = 404;
  await open();
  expect([shell.dialogs.isOpen(), toasts()]).toEqual([
    false,
    ['The team of Kim does not have this feature.'],
  ]);

  answers['GET /api/features/enabled/chat/field'] = {};
  await open();
  await open();
  expect(shell.dialogs.open.get()).toMatchObject([
    { content: { props: { locals: { chat: { name: 'Kim' } } } } },
  ]);
  shell.feature.open('CHAT');
  expect(shell.dialogs.isOpen()).toBe(false);

  await open();
  receive('features:updated', { team: 'own', features: {} });
  await settle();
  expect(shell.dialogs.isOpen()).toBe(false);
}, 30_000);

test.each([
  ['the next one that was pressed', ['Lee']],
  ['a phone that rings', []],
])('a chat that a slow line brings late gives way to %s', async (_, shown) => {
  const lee = { ...KIM, _id: 'lee', name: 'Lee', team: 'office' };
  const withLee = { ...WITH_KIM, _id: 'lee', participants: [{ user: ME }, { user: lee }] };
  const { answer, arrive } = lateAnswer();
  const { shell, service, receive } = await testChat({
    answers: {
      'GET /api/chats': [WITH_KIM, withLee],
      'GET /api/features/enabled/chat/field': () => answer,
      'GET /api/features/enabled/chat/office': {},
    },
  });
  const open = (id: string) => shell.service(createChatDialogs).openChatDialog(service.chats.find(id)!);
  const late = open('kim');
  if (shown.length > 0) await open('lee');
  else receive('callControl:CALLINVITE', { from: { id: 'lee', name: 'Lee' } });
  arrive({});
  await late;
  expect(shell.dialogs.open.get()).toMatchObject(
    shown.map((name) => ({ content: { props: { locals: { chat: { name } } } } })),
  );
});

test('a chat opens on a line from which no answer comes', async () => {
  const { answer } = lateAnswer();
  const { shell, service } = await testChat({
    answers: { 'GET /api/features/enabled/chat/field': () => answer },
  });
  await loadChatDialog();
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  void shell.service(createChatDialogs).openChatDialog(service.chats.find('kim')!);
  await vi.advanceTimersByTimeAsync(5000);
  expect(shell.dialogs.isOpen()).toBe(true);
}, 30_000);
