// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { NotificationRecord } from '../../../protocol/notifications.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { state } from '../../../shared/state.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell } from '../../testing.tsx';
import { reportMedia } from '../call/testing.ts';
import { createChatDialogs } from '../chat/chatDialogs.ts';
import { createChatService } from '../chat/chatService.ts';
import { wordsOf } from './categories.ts';
import { createLateNotifications } from './lateNotifications.ts';

const LIST = 'GET /api/users/me/notifications';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const invitation = (_id: string, rest: Partial<NotificationRecord> = {}) =>
  ({
    _id,
    category: 'conference_invite',
    date: '2024-03-05T08:00:00Z',
    is_read: false,
    user: { _id: 'me' },
    metadata: { partner: { name: 'Lea' }, call: 'call', inviteID: 'invite' },
    ...rest,
  }) as NotificationRecord;

async function setUp(answers: Record<string, unknown> = {}, platform = {}) {
  const frame = await testShell({
    platform,
    user: { _id: 'me', role: 'expert' },
    page: 'conference',
    features: ['CHAT', 'JOIN', 'CAD_MANAGER'],
    answers: { [LIST]: [], ...answers },
  });
  const { app, broadcasts, callControl, page, panels, sound } = frame.shell;
  const play = vi.spyOn(sound, 'play').mockReturnValue();
  frame.opened.mockReturnValue(true);
  const service = await frame.shell.service(createLateNotifications).wake();
  let isAllRead: boolean | undefined;
  broadcasts.on('notification:status', ({ read }) => {
    isAllRead = read;
  });
  return {
    ...frame,
    service,
    broadcasts,
    hangUp: callControl.hangUp,
    page,
    panels,
    play,
    toasts: () => frame.said.mock.calls.map(([{ text }]) => text),
    register: () => app.trigger('register'),
    ids: () => service.notifications.get().map(({ _id }) => _id),
    isAllRead: () => isAllRead,
    poppedUp: () => service.popUp.current.get()?.record._id,
  };
}

it('news that come before their words wait for them', async () => {
  const { receive, poppedUp, shell } = await setUp();
  const { answer, arrive } = lateAnswer();
  const read = vi.spyOn(shell.texts, 't').mockReturnValue('');
  vi.spyOn(shell.texts, 'whole').mockImplementation(async () => {
    await answer;
    read.mockRestore();
  });
  receive('notification:new', invitation('1'));
  arrive(undefined);
  await settle();
  expect(poppedUp()).toBe('1');
});

it('tells what is new once: list, mark, pop-up, sound and title', async () => {
  const { receive, ids, isAllRead, poppedUp, play, panels, shell } = await setUp();
  // Some servers send it twice.
  for (const id of ['1', '1']) receive('notification:new', invitation(id));
  expect([ids(), isAllRead(), poppedUp()]).toEqual([['1'], false, '1']);
  expect(play).toHaveBeenCalledExactlyOnceWith('notification');
  expect(document.title).toBe('views.notifications.service.newNotificationTitle');

  receive('notification:new', invitation('2'));
  vi.advanceTimersByTime(420);
  expect(poppedUp()).toBe('2');
  vi.advanceTimersByTime(9240);
  expect(poppedUp()).toBeUndefined();
  expect(document.title).toBe(shell.storage.app.name);

  panels.toggle('notifications');
  receive('notification:new', invitation('3'));
  expect([ids(), poppedUp()]).toEqual([['1', '2', '3'], undefined]);
  expect(play).toHaveBeenCalledTimes(3);
});

it.each([
  ['glasses, which have no list', { vuzix: true }, 'open'],
  ['others', {}, undefined],
])('an invitation that came while nobody was there pops up on %s, once', async (_, platform, expected) => {
  const missed = invitation('missed', { category: 'missed_call', metadata: { partner: { id: 'lea' } } });
  const list = [invitation('open'), invitation('seen', { is_read: true }), missed];
  const { service, poppedUp } = await setUp({ [LIST]: list }, platform);
  await service.initialize();
  await settle();
  // With two keys it takes a while to get there.
  vi.advanceTimersByTime(25_000);
  expect(poppedUp()).toBe(expected);
  service.popUp.fadeOut();
  vi.advanceTimersByTime(1000);
  await service.initialize();
  await settle();
  expect(poppedUp()).toBeUndefined();
});

it('leaves out what is no news to this person now', async () => {
  const { receive, ids, enterCall, shell } = await setUp({
    'GET /api/chats': [{ _id: 'muted', type: 'group', participants: [{ user: { _id: 'me' }, muted: true }] }],
  });
  await shell.service(createChatService).chats.getChats();
  shell.service(createChatService).setActiveChat('open');
  const message = (chat: string, from: string): Partial<NotificationRecord> => ({
    category: 'chat',
    metadata: { msg: { _id: 'm', chat: { _id: chat, type: 'group' }, from: { _id: from } } },
  });
  const asks = (callID?: string): Partial<NotificationRecord> => ({
    category: 'join_request',
    metadata: { inquirer: { callID } },
  });
  await enterCall('mine');
  const arrivals: [string, Partial<NotificationRecord>][] = [
    ['open chat', message('open', 'you')],
    ['muted chat', message('muted', 'you')],
    ['own message', message('other', 'me')],
    ['message', message('other', 'you')],
    ['other call', asks('theirs')],
    ['own call', asks('mine')],
    ['some call', asks()],
    [
      'running',
      { category: 'scheduled_call_started', metadata: { call: 'mine', title: '', invitations: [] } },
    ],
    ['ringing', { category: 'call' as 'info' }],
  ];
  for (const [id, rest] of arrivals) receive('notification:new', invitation(id, rest));
  expect(ids()).toEqual(['message', 'own call', 'some call']);

  // Another window has come above the chat.
  shell.service(createChatService).setActiveChat('open', () => false);
  receive('notification:new', invitation('covered chat', message('open', 'you')));
  expect(ids()).toContain('covered chat');
});

it.each([
  ['seen', true, []],
  ['covered', false, ['1']],
])('of messages in an open chat that is %s, a new line leaves %s', async (_, isSeen, left) => {
  const msg = { _id: 'm', chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
  const record = invitation('1', { category: 'chat', metadata: { msg } } as object);
  const { ids, register, shell } = await setUp({ [LIST]: [record] });
  shell.service(createChatService).setActiveChat('c', () => isSeen);
  register();
  await settle();
  expect(ids()).toEqual(left);
});

it('what was read in its chat does not come back as unread with the next list', async () => {
  const { receive, requests, shell } = await setUp();
  const msg = { _id: 'm', chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
  const news = (id: string) => invitation(id, { category: 'chat', metadata: { msg } } as object);
  receive('notification:new', news('before'));
  shell.service(createChatService).setActiveChat('c');
  receive('notification:new', news('meanwhile'));
  await settle();
  expect(requests.map(({ call }) => call)).toEqual(
    expect.arrayContaining([
      'PUT /api/users/me/notifications/before',
      'DELETE /api/users/me/notifications/meanwhile',
    ]),
  );
});

it('a chat with many new messages is read at once, and tells the server of one after the other', async () => {
  const { answer, arrive } = lateAnswer();
  const { isAllRead, receive, requests, sent, shell } = await setUp({
    'PUT /api/users/me/notifications/1': answer,
  });
  for (const id of ['1', '2', '3']) {
    const msg = { _id: `m${id}`, chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
    receive('notification:new', invitation(id, { category: 'chat', metadata: { msg } } as object));
  }
  const told = () => requests.filter(({ call }) => call.startsWith('PUT')).length;
  shell.service(createChatService).setActiveChat('c');
  await settle();
  expect([isAllRead(), told()]).toEqual([true, 1]);
  expect(sent).toContainEqual([
    'chat:message:user:read',
    expect.objectContaining({ body: ['m1', 'm2', 'm3'] }),
  ]);
  arrive({});
  await settle();
  expect(told()).toBe(3);
});

it('takes a message off the screen when its chat opens', async () => {
  const { receive, poppedUp, shell } = await setUp();
  const msg = { _id: 'm', chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
  receive('notification:new', invitation('1', { category: 'chat', metadata: { msg } } as object));
  expect(poppedUp()).toBe('1');
  shell.service(createChatService).setActiveChat('other');
  vi.advanceTimersByTime(420);
  expect(poppedUp()).toBe('1');
  shell.service(createChatService).setActiveChat('c');
  vi.advanceTimersByTime(420);
  expect(poppedUp()).toBeUndefined();
});

it.each(['conference_invite', 'scheduled_call_active', 'scheduled_call_started'] as const)(
  'takes "Join" off the screen (%s) for whoever came into that call by another way',
  async (category) => {
    const { answers, receive, register, poppedUp, enterCall, isAllRead, service } = await setUp();
    const metadata = { call: 'call', inviteID: 'invite', title: 'Pump', invitations: [] };
    const record = invitation('1', { category, metadata } as object);
    receive('notification:new', record);
    expect(poppedUp()).toBe('1');
    await enterCall('call');
    vi.advanceTimersByTime(420);
    expect([poppedUp(), service.getAction(record)]).toEqual([undefined, undefined]);
    // Or glasses would show the way in again, after the call.
    await vi.waitFor(() => expect(isAllRead()).toBe(true));
    // They were asked back while their line was dead.
    answers[LIST] = ['2', '3'].map((id) => ({ ...record, _id: id }));
    register();
    await vi.waitFor(() => expect(service.notifications.get()).toHaveLength(2));
    await vi.waitFor(() => expect(isAllRead()).toBe(true));
  },
);

it('on glasses, what has time to be read does not cover the picture of a call that begins', async () => {
  const { receive, poppedUp, enterCall } = await setUp({}, { vuzix: true });
  receive('notification:new', invitation('1', { category: 'missed_call', metadata: {} }));
  expect(poppedUp()).toBe('1');
  await enterCall('call');
  vi.advanceTimersByTime(420);
  expect(poppedUp()).toBeUndefined();
});

it.each([
  ['came', false],
  ['was pressed', true],
])('on glasses, an invitation that %s during a call shows again when it is over', async (_, isPressed) => {
  const answers = { 'PUT /api/users/me/notifications/1': {} };
  const { service, receive, poppedUp, enterCall, hangUp, shell, toasts } = await setUp(answers, {
    vuzix: true,
  });
  const metadata = { call: 'call', invitations: [{ user: { _id: 'me' }, inviteID: 'mine' }] };
  const record = invitation('1', { category: 'scheduled_call_started', metadata } as object);
  vi.spyOn(shell.feature, 'isEnabled').mockReturnValue(true);
  await enterCall('running');
  receive('notification:new', record);
  if (isPressed) await service.performAction(record);
  expect(toasts()).toEqual(isPressed ? ['general.error.alreadyInAConference'] : []);
  vi.advanceTimersByTime(9240);
  expect(poppedUp()).toBeUndefined();
  hangUp();
  expect(poppedUp()).toBe('1');
});

it('forgets a message that its author takes back, for good', async () => {
  const { receive, ids, poppedUp, requests } = await setUp();
  for (const id of ['kept', 'secret']) {
    const msg = { _id: `message ${id}`, chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
    receive('notification:new', invitation(id, { category: 'chat', metadata: { msg } } as object));
  }
  vi.advanceTimersByTime(420);
  expect(poppedUp()).toBe('secret');
  receive('chat:message:deleted', { _id: 'message secret', chat: { _id: 'c' } });
  vi.advanceTimersByTime(420);
  expect([ids(), poppedUp()]).toEqual([['kept'], undefined]);
  await settle();
  expect(requests.at(-1)?.call).toBe('DELETE /api/users/me/notifications/secret');
});

it('a message that is taken back while the list is on its way does not come with it', async () => {
  const { answer, arrive } = lateAnswer();
  const { answers, ids, receive, register } = await setUp({ [LIST]: answer });
  register();
  await settle();
  answers[LIST] = [];
  receive('chat:message:deleted', { _id: 'm', chat: { _id: 'c' } });
  const msg = { _id: 'm', chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
  arrive([invitation('1', { category: 'chat', metadata: { msg } } as object)]);
  await settle();
  expect(ids()).toEqual([]);
});

it.each(['before', 'after'])('a muted group stays silent when its chat loads %s the list', async (order) => {
  const message = (_id: string) => {
    const msg = { _id, chat: { _id, type: 'group' }, from: { _id: 'you' } };
    return invitation(_id, { category: 'chat', metadata: { msg } } as object);
  };
  const { register, ids, isAllRead, shell } = await setUp({
    [LIST]: [message('muted')],
    'GET /api/chats': [{ _id: 'muted', type: 'group', participants: [{ user: { _id: 'me' }, muted: true }] }],
  });
  const { getChats } = shell.service(createChatService).chats;
  if (order === 'before') await getChats();
  register();
  await settle();
  if (order === 'after') await getChats();
  expect([ids(), isAllRead()]).toEqual([[], true]);
});

it('follows an invitation and removes it, but keeps it while another call runs', async () => {
  const { service, receive, ids, enterCall, hangUp, toasts, opened } = await setUp({
    'DELETE /api/users/me/notifications/1': {},
  });
  const record = invitation('1');
  receive('notification:new', record);
  await enterCall('running');
  await service.performAction(record);
  expect([ids(), toasts()]).toEqual([['1'], ['general.error.alreadyInAConference']]);
  expect(opened).not.toHaveBeenCalled();

  hangUp();
  await service.performAction(record);
  expect(opened).toHaveBeenCalledWith('JOIN', { joinID: 'call/invite', role: 'receiver', autoJoin: true });
  expect(ids()).toEqual([]);
});

it.each([
  ['alone', true, [['MULTIPOINTCALLINVITE', { callID: 'running' }]]],
  ['with others', false, []],
])('"Call" in the notice of a missed call, pressed %s in a call, rings into it', async (_, isAlone, rung) => {
  const { service, receive, enterCall, sent, shell } = await setUp({
    'PUT /api/users/me/notifications/1': {},
  });
  const partner = { id: 'kim@example.com', name: 'Kim' };
  const record = invitation('1', { category: 'missed_call', metadata: { partner } });
  receive('notification:new', record);
  await enterCall('running');
  reportMedia(shell, { isAlone });
  receive('connect');
  await service.performAction(record);
  const invites = sent.filter(([event]) => event.endsWith('INVITE'));
  expect(
    invites.map(([event, invite]) => [event.replace('callControl:', ''), fieldsOf(invite).body]),
  ).toEqual(rung);
});

it('"Join" in the notice of a planned call leaves open the lobby in which the person may have asked already', async () => {
  const { service, opened, shell } = await setUp({ 'PUT /api/users/me/notifications/1': {} });
  const metadata = { call: 'call', invitations: [{ user: { _id: 'me' }, inviteID: 'mine' }] };
  const record = invitation('1', { category: 'scheduled_call_started', metadata } as object);
  shell.router.screens.changed({ from: '/scheduling', to: '/join/other/mine' });
  vi.spyOn(shell.feature, 'isEnabled').mockReturnValue(true);
  await service.performAction(record);
  expect(opened).toHaveBeenCalledExactlyOnceWith('SCHEDULING_JOIN', { joinID: 'call/mine', autoJoin: true });

  const send = vi.spyOn(shell.rcMessenger, 'send');
  shell.router.screens.changed({ from: '/join/other/mine', to: '/join/call/mine' });
  await service.performAction(record);
  expect(opened).toHaveBeenCalledOnce();
  // Who was denied may ask again.
  expect(send).toHaveBeenCalledWith('route', '/join/call/mine');
});

it('whoever calls back has answered all calls of that person, and nobody else', async () => {
  const missed = (_id: string, id: string) =>
    invitation(_id, { category: 'missed_call', metadata: { partner: { id, name: id } } });
  const calls = [missed('1', 'lea'), missed('2', 'kim'), missed('3', 'lea')];
  const { service } = await setUp({ [LIST]: calls, 'PUT /api/users/me/notifications/:id': undefined });
  await service.initialize();
  await service.performAction(calls[2]!);
  const unread = service.notifications.get().filter(({ is_read }) => !is_read);
  expect(unread.map(({ _id }) => _id)).toEqual(['2']);
});

it('"Open" in the notice of a shared 3D scene leads to the scene, not to its mere picture', async () => {
  const { service, opened } = await setUp({ 'PUT /api/users/me/notifications/1': {} });
  const file = { _id: 'scene', contentType: 'image/png', metadata: { cadScene: true } };
  await service.performAction(invitation('1', { category: 'file', metadata: { file } } as object));
  expect(opened).toHaveBeenCalledWith('CAD_MANAGER', undefined, true);
});

it('keeps a join request whose answer failed, and says so', async () => {
  const { service, receive, ids, toasts, enterCall, sent } = await setUp({
    'DELETE /api/users/me/notifications/1': {},
  });
  await enterCall('c1');
  const inquirer = { user: { email: 'kim@example.com' } };
  const record = invitation('1', { category: 'join_request', metadata: { inquirer } });
  receive('notification:new', record);
  await service.performAction(record);
  expect([ids(), toasts()]).toEqual([['1'], ['general.label.error']]);
  receive('connect');
  await service.performAction(record);
  expect(ids()).toEqual([]);
  expect(sent).toContainEqual([
    'scheduling:invite-response',
    expect.objectContaining({ email: 'kim@example.com', callID: 'c1', isAllowedToJoin: true }),
  ]);
});

it('forgets who no longer waits to be let in, by whomever they were answered', async () => {
  const { enterCall, receive, ids, poppedUp, shell } = await setUp();
  await enterCall('c1');
  const sight = vi.spyOn(shell.dialogs, 'sight');
  const guests = ['kim@example.com', 'lea@example.com'].map((email) => ({
    email,
    name: email,
    inviteID: 'i',
  }));
  receive('scheduling:invitations', guests);
  for (const { email } of guests) {
    const metadata = { inquirer: { user: { email }, callID: 'c1' } };
    receive('notification:new', invitation(email, { category: 'join_request', metadata }));
    vi.advanceTimersByTime(420);
    // The call itself shows them, until something covers it.
    expect(poppedUp()).toBe(email === 'lea@example.com' ? email : undefined);
    sight.mockReturnValue({ places: [], front: undefined, isPageCovered: true });
  }
  receive('scheduling:invitations', guests.slice(0, 1));
  vi.advanceTimersByTime(840);
  expect([ids(), poppedUp()]).toEqual([['kim@example.com'], undefined]);
});

it('names who waits without a name in the language of the reader', () => {
  const inquirer = { user: { email: '123456789', name: 'Unregistered User' } };
  const t = (key: string, values?: object) => [key, ...Object.values(values ?? {})].join(' ');
  const record = invitation('1', { category: 'join_request', metadata: { inquirer } });
  expect(wordsOf(record, { t, language: state('de') })?.description).toBe(
    'views.notification.service.joinRequestText views.participants.name.unregisteredUser',
  );
});

it.each([
  ['invite', { date: '2024-03-05T08:00Z' }, /InviteText 5 March 2024 - /],
  ['updated', { title: 'Pump', date: '2024-03-05T08:00Z' }, /UpdatedText Pump$/],
])('of a planned call (%s) it tells the date or the title: %j', (what, metadata, words) => {
  const record = invitation('1', { category: `scheduled_call_${what}`, metadata } as object);
  const t = (key: string, values?: object) => [key, ...Object.values(values ?? {})].join(' ');
  expect(wordsOf(record, { t, language: state('en') })?.description).toMatch(words);
});

it('offers no action whose target is missing', async () => {
  const { service } = await setUp();
  const inquirer = { user: { email: 'kim@example.com' }, callID: 'over' };
  expect(
    service.getAction(invitation('1', { category: 'join_request', metadata: { inquirer } })),
  ).toBeUndefined();
  expect(service.getAction(invitation('2'))).toBe('views.notifications.service.action.accept');
});

it('shows nothing of a former user, however late the answer comes', async () => {
  const { answer, arrive } = lateAnswer();
  const { register, broadcasts, ids, receive, service } = await setUp({ [LIST]: () => answer });
  receive('notification:new', invitation('live'));
  register();
  await settle();
  broadcasts.send('AUTH:RESET');
  arrive([invitation('old')]);
  await settle();
  expect(ids()).toEqual([]);
  vi.advanceTimersByTime(840);
  expect(service.popUp.current.get()).toBeNull();
});

it('asks again when something arrives while the list is on its way', async () => {
  const { answer, arrive } = lateAnswer();
  const answers = [answer, [invitation('1'), invitation('2')]];
  const { register, receive, ids } = await setUp({ [LIST]: () => answers.shift() });
  register();
  await settle();
  receive('notification:new', invitation('2'));
  arrive([invitation('1')]);
  await settle();
  expect(ids()).toEqual(['1', '2']);
});

it('asks for the list when somebody opens the centre without one', async () => {
  const { panels, ids } = await setUp({ [LIST]: [invitation('1')] });
  panels.toggle('notifications');
  await settle();
  expect(ids()).toEqual(['1']);
});

it('takes over that something was read elsewhere', async () => {
  const { receive, service, isAllRead } = await setUp({ 'PUT /api/users/me/notifications/1': 304 });
  receive('notification:new', invitation('1'));
  await service.markAsRead(invitation('1'));
  expect(isAllRead()).toBe(true);
});

it('a tapped push message waits until the start knows who is here', async () => {
  const { broadcasts, page, register, shell } = await setUp();
  const openChat = vi
    .spyOn(shell.service(createChatDialogs), 'openChatDialogWithMessage')
    .mockResolvedValue();
  const me = shell.auth.getCurrentUser();
  shell.auth.setCurrentUser({});
  const msg = { _id: 'm', chat: { _id: 'c', type: 'direct' }, from: { _id: 'you' } };
  page.intent = { type: 'clicked', body: invitation('1', { category: 'chat', metadata: { msg } } as object) };
  register();
  shell.auth.setCurrentUser(me);
  broadcasts.send('application:started');
  expect(openChat).toHaveBeenCalledExactlyOnceWith(msg);
});

it('a phone is registered for push messages though the first request got lost', async () => {
  const call = 'PUT /api/users/me/pushInfo';
  const answers = [new RequestError(0), {}];
  const { page, register, requests, shell } = await setUp({ [call]: () => answers.shift() });
  register();
  shell.storage.data.token = 'secret';
  Object.assign(page.notifications, { pushToken: 'phone', pushType: 'fcm' });
  document.dispatchEvent(new Event('PushTokenRegistration'));
  await settle();
  expect(requests.filter((one) => one.call === call)).toHaveLength(2);
});

it('"Delete all" takes nothing away without a line, for the server would also delete what came meanwhile', async () => {
  const { ids, receive, register, sent, service, shell, toasts } = await setUp();
  shell.app.trigger('disconnect');
  const deletions = () => sent.filter(([name]) => name === 'notification:dismissAllNotifications').length;
  receive('notification:new', invitation('1'));
  service.dismissAllNotifications();
  expect([ids(), deletions(), toasts()]).toEqual([['1'], 0, ['general.label.systemNotReachable']]);
  register();
  service.dismissAllNotifications();
  expect([ids(), deletions()]).toEqual([[], 1]);
});

it('does what a tapped push message asks for, once', async () => {
  const { page, broadcasts, register, shell } = await setUp();
  const opened = vi.fn<() => void>();
  broadcasts.on('notification:center:open', opened);
  broadcasts.send('application:started');
  const tapped = { type: 'open_notification_center', body: { category: 'missed_call' } };
  page.intent = tapped;
  register();
  register();
  expect(opened).toHaveBeenCalledOnce();

  // The sign-in has ended.
  vi.spyOn(shell.feature, 'getFeature').mockReturnValue({ isAccessable: () => false });
  page.intent = tapped;
  register();
  expect(opened).toHaveBeenCalledOnce();
});

it('judges each record by itself, in the list and when it arrives', async () => {
  const odd = (_id: string, category: string, rest = {}) => ({ _id, category, date: '2024-03-05', ...rest });
  const records = [
    null,
    odd('no metadata', 'missed_call'),
    odd('no file', 'file', { metadata: {} }),
    odd('no invitations', 'scheduled_call_started', { metadata: { call: 'other', invitations: null } }),
    odd('no call', 'conference_invite', { metadata: null }),
    odd('no file', 'file', { title: 'listed twice' }),
    odd('no message', 'chat'),
    odd('no words', 'info', { title: { en: 'News' } }),
    odd('no kind', 'constructor'),
  ];
  const shown = ['no metadata', 'no file', 'no invitations', 'no call'];
  const { service, receive, ids } = await setUp({ [LIST]: records });
  await service.initialize();
  expect(ids()).toEqual(shown);
  expect(service.notifications.get().map(service.getAction)).toEqual(shown.map(() => undefined));

  service.dismissAllNotifications();
  for (const record of records) receive('notification:new', record);
  expect(ids()).toEqual(shown);
});

it('lists one without a title and plays the sound, but shows no empty pop-up', async () => {
  const { receive, ids, poppedUp, play } = await setUp();
  receive('notification:new', invitation('1', { category: 'info', description: 'Maintenance tonight' }));
  expect([ids(), poppedUp(), play.mock.calls.length]).toEqual([['1'], undefined, 1]);
});

it.each([
  [500, ['1', '2'], ['general.label.errorDuringDeletion']],
  [404, ['2'], []],
])('a deletion that is answered with %i leaves %j and says %j', async (status, left, said) => {
  const { service, ids, toasts } = await setUp({
    [LIST]: [invitation('1'), invitation('2')],
    'DELETE /api/users/me/notifications/1': status,
  });
  await service.initialize();
  await service.removeNotification(invitation('1'));
  expect([ids(), toasts()]).toEqual([left, said]);
});

it("comes with the first news, and loses none that arrive meanwhile but a former user's", async () => {
  const { shell, receive } = await testShell();
  vi.spyOn(shell.sound, 'play').mockReturnValue();
  const { service } = shell.service(createLateNotifications);
  shell.app.trigger('register');
  await vi.dynamicImportSettled();
  expect(service.get()).toBeNull();

  receive('notification:new', invitation('old'));
  shell.broadcasts.send('AUTH:RESET');
  for (const id of ['1', '2']) receive('notification:new', invitation(id));
  await vi.waitFor(() =>
    expect(service.get()?.notifications.get()).toMatchObject([{ _id: '1' }, { _id: '2' }]),
  );
});
