// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import type { ChatRecord, NewGroup } from '../../../protocol/chat.ts';
import { RequestError } from '../../../shared/requests/RequestError.ts';
import { hearServerTime, serverNow } from '../../../shared/serverClock.ts';
import { KitContext, useKit } from '../../../ui/kit.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { ShellContext } from '../../core/useShell.ts';
import GroupSettingsDialog from './group/GroupSettingsDialog.tsx';
import NewGroupDialog from './group/NewGroupDialog.tsx';
import { ChatButton } from './list/ChatButton.tsx';
import ChatPage from './list/ChatPage.tsx';
import { ChooseChatsDialog } from './list/ChatsDialog.tsx';
import PreviewDialog from './message/PreviewDialog.tsx';
import { fromKim, KIM, ME, NEWEST, PEEK, testChat, UPLOAD, WITH_KIM } from './testing.ts';
import ChatDialog from './view/ChatDialog.tsx';
import { ChatMenu } from './writing/ChatMenu.tsx';
import { createDrafts } from './writing/drafts.ts';

afterEach(cleanup);

const doing = (step: () => unknown) =>
  act(async () => {
    step();
    await settle();
  });
const press = (name: string | RegExp) => doing(() => fireEvent.click(screen.getByRole('button', { name })));

/** Until the end of the test the device's clock is so many hours behind the server's. */
function setClockBehind(hours: number) {
  const date = new Date(Date.now() + hours * 60 * 60_000).toUTCString();
  hearServerTime(new Headers({ Date: date, 'Cache-Control': 'no-store' }));
  if (hours !== 0) onTestFinished(() => setClockBehind(0));
}

async function opened(
  chat: object,
  answers: Record<string, unknown> = {},
  user: typeof ME | typeof KIM = ME,
) {
  const frame = await testChat({
    user,
    features: ['CHAT', 'CONTACTS', 'LOBBY', 'JOIN'],
    answers: { 'GET /api/chats': [{ ...WITH_KIM, ...chat }], ...answers },
  });
  const close = vi.fn<() => void>();
  const locals = { chat: frame.service.chats.find('kim')! };
  await doing(() => frame.show(<ChatDialog locals={locals} close={close} cancel={close} />));
  return { ...frame, close };
}

test('typed text is never translated, and a chat with a deleted partner can only be read', async () => {
  const left = { type: 'event', textContent: 'directive.chat.message.event.left_chat' };
  const docs = [fromKim('general.button.save', { from: {} }), fromKim('2', left), null];
  await opened({ participants: [{ user: ME }, { user: null }] }, { [NEWEST]: { docs, count: 2 } });
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('Deleted usergeneral.button.save'),
    expect.stringContaining('Kim left the group.'),
  ]);
  expect(screen.queryByRole('textbox')).toBeNull();
});

test('in a chat that is open at midnight, the messages of the day tell that they are from yesterday', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(2024, 2, 5, 23, 55) });
  onTestFinished(() => void vi.useRealTimers());
  const dateTime = new Date(2024, 2, 5, 7, 30).toISOString();
  await opened({}, { [NEWEST]: { docs: [fromKim('The pump runs', { dateTime })], count: 1 } });
  const label = () => screen.getByRole('time').textContent;
  expect(label()).toBe('07:30');
  await doing(() => vi.advanceTimersByTime(10 * 60_000));
  expect(label()).toBe('5.03.2024 07:30');
});

test('a partner who comes online can be called, and the notice goes', async () => {
  const { receive, shell } = await opened({});
  const call = vi.spyOn(shell.callControl, 'openDialogAndCallUser').mockReturnValue();
  expect(screen.queryByRole('button', { name: /Call/ })).toBeNull();
  expect(screen.queryByText(/not available/)).not.toBeNull();

  await doing(() =>
    receive('connection:userConnected', { email: KIM.email, onlineStatus: { online: true } }),
  );
  await press(/Call/);
  expect([screen.queryByText(/not available/), call.mock.calls]).toMatchObject([null, [[KIM, null]]]);
});

test('whoever writes to a deactivated account knows that nobody reads it yet', async () => {
  await opened({ participants: [{ user: ME }, { user: { ...KIM, inactive: true } }] });
  expect(screen.queryByText(/account of Kim is deactivated/)).not.toBeNull();
  expect(screen.queryByText(/not available/)).toBeNull();
  expect(screen.queryByRole('textbox')).not.toBeNull();
});

test('a group call is made with the others, and told in the chat; "You" is only who one is', async () => {
  const call = { callID: 'c', defaultInvitationID: 'i' };
  const namesake = { ...KIM, name: ME.name };
  const group = { type: 'group', name: 'Hall', owner: ME, participants: [{ user: ME }, { user: namesake }] };
  const { requests, bodies, close } = await opened(group, { 'POST /api/v1/calls?userId=me': call });
  expect(screen.queryByText('You (admin), Me')).not.toBeNull();
  await press(/Call/);
  expect(requests.flatMap(({ body }) => body ?? [])).toMatchObject([{ participants: [namesake] }]);
  expect(bodies('chat:message')).toMatchObject([{ metadata: { eventType: 'call_invite', callID: call } }]);
  expect(close).toHaveBeenCalledOnce();
});

test.each([
  ['an hour ago, and runs', 60, 'active', 1, 0],
  ['an hour ago, and has ended', 60, 'ended', 0, 0],
  ['an hour ago, and has ended, by a clock that is two hours behind', 60, 'ended', 0, 2],
  ['just now by somebody who is still on the way into it', 0, 'ended', 1, 0],
])(
  'the line in the chat leads who missed the ringing into a call that began %s',
  async (_, minutes, resultStatus, times, behind) => {
    setClockBehind(behind);
    const call = { callID: 'c', defaultInvitationID: 'i' };
    const { receive, shell } = await opened({ ...WITH_KIM, type: 'group', name: 'Hall' });
    const open = vi.spyOn(shell.feature, 'open').mockReturnValue(true);
    await doing(() =>
      receive(
        'chat:message',
        fromKim('1', {
          type: 'event',
          dateTime: new Date(serverNow() - minutes * 60_000).toISOString(),
          metadata: { eventType: 'call_invite', callID: call },
        }),
      ),
    );
    await press('Join');
    await doing(() => receive('callControl:callInformation', { callID: 'c', resultStatus }));
    expect(open.mock.calls.filter(([, params]) => params?.joinID === 'c/i')).toHaveLength(times);
    expect(screen.queryAllByRole('button', { name: 'Join' })).toHaveLength(times);
  },
);

test('a message can be taken back at once, also by a clock that is an hour ahead', async () => {
  setClockBehind(-1);
  const own = fromKim('1', { from: ME, dateTime: new Date(serverNow()).toISOString() });
  await opened({}, { [NEWEST]: { docs: [own], count: 1 } });
  await press('Options for this message');
  expect(screen.getByRole('menuitem', { name: 'Delete' }).getAttribute('aria-disabled')).toBeNull();
});

test('a technician, who may start no group call, is offered none', async () => {
  await opened({ type: 'group', name: 'Hall' }, {}, KIM);
  expect(screen.queryByRole('heading', { name: 'Hall' })).not.toBeNull();
  expect(screen.queryByRole('button', { name: /Call/ })).toBeNull();
});

test('who leaves the open group is no longer named among its members', async () => {
  const group = { ...WITH_KIM, type: 'group', name: 'Hall' };
  const { answers, receive } = await opened(group);
  expect(screen.queryByText('You, Kim')).not.toBeNull();
  answers['GET /api/chats'] = [{ ...group, participants: [{ user: ME }, { user: KIM, left: 'today' }] }];
  await doing(() =>
    receive('chat:message', fromKim('1', { type: 'event', metadata: { eventType: 'left_chat' } })),
  );
  expect(screen.queryByText('You')).not.toBeNull();
});

test.each([
  [{}, '/components/'],
  [{ isPhoneApp: true }, './components/'],
  [{ desktopApp: true }, './components/'],
])(
  "on %j a PDF opens in the client's own page, and is no sample on a local server",
  async (platform, folder) => {
    const { shell } = await testChat({ platform });
    const locals = {
      chat: 'kim',
      message: '1',
      attachment: { file: 'plan', contentType: 'application/pdf' },
    };
    const Preview = () => (
      <KitContext value={{ ...useKit(), server: 'http://localhost' }}>
        <PreviewDialog locals={locals} close={() => {}} cancel={() => {}} />
      </KitContext>
    );
    // Outside the document a frame loads nothing.
    const container = document.createElement('div');
    render(
      <ShellContext value={shell}>
        <Preview />
      </ShellContext>,
      { container },
    );
    const address = container.querySelector('iframe')?.getAttribute('src');
    expect(decodeURIComponent(address ?? '')).toBe(
      `${folder}3rdParty/pdfjs/web/viewer.html?file=http://localhost/api/chats/kim/messages/1/attachment/plan`,
    );
  },
);

test('what is being written, and a picture on its way, are there again when the chat opens', async () => {
  const { shell, service, show } = await opened({}, { [UPLOAD]: 503 });
  const files = [new File(['x'], 'seal.png', { type: 'image/png' })];
  shell.service(createDrafts).of('kim').set({ text: 'The seal', files, isDropZoneVisible: true });
  await press('Send');
  const field = () => screen.getByRole<HTMLTextAreaElement>('textbox');
  fireEvent.change(field(), { target: { value: 'Half a' } });
  cleanup();

  const locals = { chat: service.chats.find('kim')! };
  await doing(() => show(<ChatDialog locals={locals} close={() => {}} cancel={() => {}} />));
  expect(field().value).toBe('Half a');
  expect(screen.getByRole('listitem').textContent).toContain('The seal');
  expect(screen.getByRole('listitem').querySelector('img')?.src).toMatch(/^blob:/);
  await press('Options for this message');
  await doing(() => fireEvent.click(screen.getByRole('menuitem', { name: 'Delete' })));
  expect(screen.queryByRole('listitem')).toBeNull();
});

test.each([
  ['the server says so', true],
  ['the server says nothing', false],
])('who is put out of the open group reads it, and keeps what was typed, when %s', async (_, isTold) => {
  const { answers, receive, register, shell } = await opened({ type: 'group', name: 'Hall' });
  const field = screen.getByRole('textbox');
  fireEvent.change(field, { target: { value: 'Hello' } });
  await press('Send');
  fireEvent.change(field, { target: { value: 'Half a' } });
  Object.assign(answers, { 'GET /api/chats': [], [PEEK]: 403, [NEWEST]: 403 });
  await doing(() => {
    if (isTold) return receive('chat:closed', { chat: 'kim' });
    shell.app.trigger('disconnect');
    return register();
  });
  await vi.waitFor(() => expect(screen.getByRole('alert').textContent).toContain('no longer in this group'));
  await vi.waitFor(() => expect(screen.getByRole('listitem').textContent).toContain('Not sent'));
  expect([screen.queryByRole('textbox'), screen.queryByText('Half a')]).toMatchObject([null, {}]);
  expect(screen.queryByRole('button', { name: 'More' })).toBeNull();
  cleanup();
  expect(await shell.keptWork.isEmpty()).toBe(true);
});

test('a group that could not be saved keeps its editor, with all that was entered', async () => {
  const { show, toasts } = await testChat({ answers: { 'POST /api/chats': 500 } });
  const end = vi.fn<() => void>();
  const localGroup: NewGroup = { type: 'group', name: '', description: '', participants: [KIM] };
  await doing(() => show(<NewGroupDialog locals={{ localGroup }} close={end} cancel={end} />));
  const name = screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' });
  fireEvent.change(name, { target: { value: 'Night shift' } });
  await press('Create');
  expect([name.value, toasts().length, end.mock.calls]).toEqual(['Night shift', 1, []]);
});

test.each([
  ['at once', true],
  ['when its maker tries again', false],
])('a new group whose answer got lost opens %s, and is made once', async (_, isThere) => {
  const lost = new RequestError(0);
  const group = { ...WITH_KIM, _id: 'hall', type: 'group', name: 'Hall' };
  const { show, requests, answers } = await testChat();
  answers['PUT /api/chats'] = group;
  answers['POST /api/chats'] = () => {
    answers['GET /api/chats'] = isThere ? [WITH_KIM, group] : lost;
    return lost;
  };
  const close = vi.fn<(chat?: object) => void>();
  const localGroup: NewGroup = { type: 'group', name: 'Hall', description: '', participants: [KIM] };
  await doing(() => show(<NewGroupDialog locals={{ localGroup }} close={close} cancel={close} />));
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await press('Create');
  await doing(() => vi.advanceTimersByTimeAsync(20_000));
  expect(close).toHaveBeenCalledTimes(isThere ? 1 : 0);

  answers['GET /api/chats'] = [WITH_KIM, group];
  if (!isThere) await press('Create');
  expect(close.mock.calls).toMatchObject([[{ _id: 'hall' }]]);
  expect(requests.filter(({ call }) => call === 'POST /api/chats')).toHaveLength(1);
});

test("a group's settings bring nobody back who has left meanwhile, and take nothing while they are saved", async () => {
  const [lea, max] = [
    { ...KIM, _id: 'lea', name: 'Lea' },
    { ...KIM, _id: 'max', name: 'Max' },
  ];
  const group = { ...WITH_KIM, _id: 'hall', type: 'group', name: 'Hall', owner: ME } as const;
  const participants = [ME, KIM, lea].map((user) => ({ user }));
  const { answer, arrive } = lateAnswer();
  const { show, requests, answers } = await testChat({
    answers: { 'GET /api/users/me/contacts': [KIM, lea, max], 'PUT /api/chats': answer },
  });
  const ends = { close: vi.fn(), cancel: vi.fn() };
  await doing(() =>
    show(<GroupSettingsDialog locals={{ localGroup: { ...group, participants } }} {...ends} />),
  );
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'Max' } });
  await press(/Max/);
  answers['GET /api/chats'] = [
    { ...group, participants: [{ user: ME }, { user: KIM, left: 'now' }, { user: lea }] },
  ];
  await press('Update');
  const name = screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' });
  fireEvent.change(name, { target: { value: 'Later' } });
  await press('Remove Lea');
  const sent = requests.find(({ call }) => call === 'PUT /api/chats')?.body as ChatRecord;
  expect(sent.participants.map(({ user }) => user?.name)).toEqual(['Me', 'Lea', 'Max']);
  expect([name.value, screen.queryByText('Lea')]).toMatchObject(['Hall', {}]);
  await doing(() => arrive(500));
  fireEvent.change(name, { target: { value: 'Later' } });
  expect(name.value).toBe('Later');
});

test("a group's settings whose answer got lost are saved when the server has them", async () => {
  const group = { ...WITH_KIM, _id: 'hall', type: 'group', name: 'Hall', owner: ME } as const;
  const { show, answers } = await testChat({ answers: { 'GET /api/chats': [group] } });
  answers['PUT /api/chats'] = () => {
    answers['GET /api/chats'] = [{ ...group, name: 'Hall 2' }];
    return new RequestError(0);
  };
  const end = vi.fn<(result?: object) => void>();
  await doing(() => show(<GroupSettingsDialog locals={{ localGroup: group }} close={end} cancel={end} />));
  fireEvent.change(screen.getByRole('textbox', { name: 'Name' }), { target: { value: 'Hall 2' } });
  await press('Update');
  expect(end.mock.calls).toMatchObject([[{ message: 'chat:updated', data: { name: 'Hall 2' } }]]);
});

test("a phone that is locked over a group's settings sleeps, so that a call wakes it", async () => {
  const { show, shell } = await testChat();
  const localGroup = { ...WITH_KIM, type: 'group', name: 'Hall', owner: ME } as const;
  await doing(() => show(<GroupSettingsDialog locals={{ localGroup }} close={() => {}} cancel={() => {}} />));
  expect(shell.app.state.inIntent).toBe(false);
});

test('who renames a group reads first what another member has just named it', async () => {
  const group = { ...WITH_KIM, _id: 'hall', type: 'group', name: 'Hall', owner: ME } as const;
  const { show, answers } = await testChat({
    answers: { 'GET /api/chats': [group], 'PUT /api/chats': group },
  });
  const end = vi.fn<() => void>();
  await doing(() => show(<GroupSettingsDialog locals={{ localGroup: group }} close={end} cancel={end} />));
  fireEvent.change(screen.getByRole('textbox', { name: 'Name' }), { target: { value: 'Hall 2' } });
  answers['GET /api/chats'] = [{ ...group, name: 'Press hall' }];
  await press('Update');
  expect([screen.queryByText(/Press hall/), end.mock.calls]).toMatchObject([{}, []]);
  await press('Update');
  expect(end).toHaveBeenCalledOnce();
});

test("a group's settings keep what was typed when the contacts don't load, and load them again", async () => {
  const group = { ...WITH_KIM, _id: 'hall', type: 'group', name: 'Hall', owner: ME } as const;
  const { answer, arrive } = lateAnswer();
  const { show, answers } = await testChat({ answers: { 'GET /api/users/me/contacts': answer } });
  const end = vi.fn<() => void>();
  await doing(() => show(<GroupSettingsDialog locals={{ localGroup: group }} close={end} cancel={end} />));
  const name = screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' });
  fireEvent.change(name, { target: { value: 'Hall 2' } });
  await doing(() => arrive(503));
  expect([name.value, end.mock.calls]).toEqual(['Hall 2', []]);

  answers['GET /api/users/me/contacts'] = [{ ...KIM, _id: 'max', name: 'Max' }];
  await press('general.button.tryAgain');
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'Max' } });
  expect(screen.getByRole('button', { name: /Max/ })).toBeTruthy();
});

test('a message can go to a colleague without a chat, also when it is sent before the server has made one', async () => {
  const { answer, arrive } = lateAnswer();
  const max = { ...KIM, _id: 'max', name: 'Max' };
  const { show } = await testChat({
    answers: { 'GET /api/users/me/contacts': [max], 'POST /api/chats': answer },
  });
  const close = vi.fn<(chosen?: unknown) => void>();
  await doing(() => show(<ChooseChatsDialog locals={{}} close={close} cancel={close} />));
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'Max' } });
  await press(/Max/);
  await press('Save');
  arrive({ ...WITH_KIM, _id: 'with-max', participants: [{ user: ME }, { user: max }] });
  expect(await close.mock.calls[0]?.[0]).toMatchObject([{ _id: 'with-max' }]);
});

test('the page says when its list does not load, and gives way to the contacts when the chat is gone', async () => {
  const { show, answers, receive, opened } = await testChat({
    user: { ...ME, team: 'own' },
    answers: { 'GET /api/chats': 404 },
  });
  await doing(() => show(<ChatPage />));
  answers['GET /api/chats'] = [{ ...WITH_KIM, message: fromKim('general.button.save') }];
  await doing(() => fireEvent.click(screen.getByRole('button', { name: /tryAgain/ })));
  expect(screen.queryByText('Kim: general.button.save')).not.toBeNull();

  await doing(() => receive('features:updated', { team: 'own', features: {} }));
  expect(opened).toHaveBeenCalledWith('CONTACTS', {}, false);
});

test('the list of chats marks what is unread, and offers nothing to tick', async () => {
  const { show } = await testChat({
    answers: { 'GET /api/chats': [{ ...WITH_KIM, message: fromKim('Pump'), unreadMessages: 2 }] },
  });
  await doing(() => show(<ChatPage />));
  expect(screen.getByRole('listitem').textContent).toMatch(/Pump.*New messages: 2/);
  expect(screen.queryByRole('checkbox')).toBeNull();
});

test("the chat's menu shows the drop zone, and its button leads to the contacts", async () => {
  const { show, shell } = await opened({});
  const onClose = vi.fn<() => void>();
  const go = vi.spyOn(shell.router, 'go').mockResolvedValue(true);
  const menu = show(<ChatMenu visible onClose={onClose} />);
  await press('Add a file');
  menu.unmount();
  expect(screen.getByRole('button', { name: 'Attach files' }).getAttribute('aria-expanded')).toBe('true');
  expect(onClose).toHaveBeenCalled();

  show(<ChatButton />);
  await press('Contacts');
  expect(go).toHaveBeenCalledWith('contacts');
});

test('a file that misses an open chat is not stored among the own files; afterwards drops count again', async () => {
  const { shell, said } = await opened({});
  const getFileConfig = vi.spyOn(shell.fileService, 'getFileConfig');
  shell.broadcasts.send('application:started');
  const dataTransfer = { files: [new File(['x'], 'a.png', { type: 'image/png' })], types: ['Files'] };

  fireEvent.drop(document.body, { dataTransfer });
  expect(said.mock.lastCall?.[0].text).toBe('services.dragservice.notpossible');
  cleanup();
  fireEvent.drop(document.body, { dataTransfer });
  await vi.waitFor(() => expect(getFileConfig).toHaveBeenCalled(), 10_000);
});
