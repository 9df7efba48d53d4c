// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';

import type { ContactPresence } from '../../../protocol/connection.ts';
import { lateAnswer, settle } from '../../core/fakes.ts';
import { testShell, type Situation } from '../../testing.tsx';
import { createChatDialogs } from '../chat/chatDialogs.ts';
import { createMachines } from '../masterdata/machines/machines.ts';
// A call waits for their code.
import '../../components/Themed.tsx';
import '../masterdata/machines/SelectMachineDialog.tsx';
import { ContactList } from './ContactList.tsx';

afterEach(cleanup);

const status = { online: true, isPresent: true, isAway: false, hasPush: false, isForwardingCalls: false };
const contact = (name: string, changes = {}) => ({
  _id: name.toLowerCase(),
  name,
  email: `${name}@example.com`,
  role: 'expert',
  onlineStatus: { ...status, ...changes },
});
const kim = contact('Kim');
const lee = contact('Lee', { online: false });

interface Setting extends Situation {
  callID?: string;
  selectType?: 'chat' | 'lobby';
}

async function setUp({ callID, selectType, features = [], ...situation }: Setting = {}) {
  const frame = await testShell({
    ...situation,
    features: ['CONTACTS', ...features],
    user: { _id: 'me', role: 'expert' },
    page: callID ? 'conference' : 'CONTACTS',
    answers: {
      'GET /api/machines/': ['Press 12', 'Press 4'].map((name) => ({ _id: name, name })),
      'GET /api/users/me/contacts/metadata': { count: 2 },
      'GET /api/users/me/contacts?groupBy=alphabetical': { B: [kim, lee] },
      ...situation.answers,
    },
  });
  const openDialogAndCallUser = vi.fn<(contact: object, machine?: unknown) => void>();
  frame.shell.callControl.openDialogAndCallUser = openDialogAndCallUser;
  if (callID) await frame.enterCall(callID);
  await act(async () => {
    frame.show(<ContactList selectType={selectType} />);
    await settle();
  });
  const chatDialogs = frame.shell.service(createChatDialogs);
  const openChatWith = vi.spyOn(chatDialogs, 'openChatWith').mockResolvedValue();
  const startGroup = vi.spyOn(chatDialogs, 'startGroup').mockResolvedValue();
  return { ...frame, openDialogAndCallUser, openChatWith, startGroup };
}

const press = (name: string | RegExp) =>
  act(async () => {
    fireEvent.click(screen.getByRole('button', { name }));
    await settle();
  });

it('calls whoever can be reached, about a machine when one is chosen', async () => {
  const { openDialogAndCallUser, shell } = await setUp({ features: ['MACHINES'] });
  const choose = vi.spyOn(shell.service(createMachines), 'choose');
  expect(
    screen
      .getAllByRole('button', { name: 'dialog.contacts.hmt1.call' })
      .map((b) => (b as HTMLButtonElement).disabled),
  ).toEqual([false, true]);
  choose.mockImplementationOnce(async ([machine]) => machine!);
  await press(/Kim@/);
  await vi.waitFor(() =>
    expect(openDialogAndCallUser).toHaveBeenCalledWith(kim, expect.objectContaining({ name: 'Press 4' })),
  );

  choose.mockRejectedValueOnce(undefined);
  await press(/Kim@/);
  await vi.waitFor(() => expect(choose).toHaveBeenCalledTimes(2));
  expect(openDialogAndCallUser).toHaveBeenCalledTimes(1);
});

it('keeps the focus at somebody who goes offline, wherever their row goes', async () => {
  const { answers, shell } = await setUp();
  const [callKim] = screen.getAllByRole('button', { name: 'dialog.contacts.hmt1.call' });
  act(() => callKim!.focus());
  const contacts = [contact('Kim', { online: false }), contact('Lee')];
  answers['GET /api/users/me/contacts?groupBy=alphabetical'] = { B: contacts };
  await act(async () => {
    shell.broadcasts.send('connection:userDisconnected', { email: kim.email } as ContactPresence);
    await settle();
  });
  expect(screen.getAllByRole('listitem').map(({ title }) => title)).toEqual(['Lee', 'Kim: Offline']);
  expect(document.activeElement).toBe(screen.getByTitle('Kim: Offline'));
});

it('chats with a press outside a call, and calls with the same press inside one', async () => {
  const outside = await setUp({ features: ['CHAT'] });
  await press(/Lee@/);
  expect(outside.openChatWith).toHaveBeenCalledWith(lee);
  expect(outside.openDialogAndCallUser).not.toHaveBeenCalled();
  cleanup();

  const inside = await setUp({ features: ['CHAT'], callID: 'c1' });
  await press(/Kim@/);
  expect(inside.openDialogAndCallUser).toHaveBeenCalledWith(kim, null);
  expect(screen.getAllByRole('button', { name: 'feature.title.chat' })).toHaveLength(2);
});

it('takes no further wish before the contacts of another grouping are there', async () => {
  const { answers, requests } = await setUp({ features: ['LOBBY'] });
  const { answer, arrive } = lateAnswer();
  answers['GET /api/users/me/contacts?groupBy=team'] = answer;
  const lobby = () => screen.getByRole<HTMLButtonElement>('button', { name: /create.lobby/ }).disabled;
  await press(/filter.team/);
  expect(lobby()).toBe(true);
  requests.splice(0);
  await press(/filter.alphabetical/);
  expect(requests).toEqual([]);
  await act(async () => {
    arrive({ 'Team 1': [kim] });
    await settle();
  });
  expect(lobby()).toBe(false);
  screen.getByRole('heading', { name: 'Team 1' });
});

it('makes a group chat of those who are chosen', async () => {
  const { opened, startGroup } = await setUp({ features: ['CHAT'], selectType: 'chat' });
  const start = screen.getByRole<HTMLButtonElement>('button', { name: /create.chat/ });
  expect(start.disabled).toBe(true);
  await press(/Kim@/);
  await act(async () => void fireEvent.click(screen.getByRole('checkbox', { name: 'Lee' })));
  await press(/create.chat/);
  expect(startGroup).toHaveBeenCalledWith({
    type: 'group',
    name: '',
    description: '',
    participants: [kim, lee],
  });
  expect(opened).toHaveBeenCalledWith('CHAT', {}, false);
  expect(screen.queryByRole('checkbox')).toBeNull();
});

it('starts a group call, and keeps the selection when it can be neither made nor joined', async () => {
  const call = { callID: 'c1', defaultInvitationID: 'i1' };
  const { answers, opened, requests, said } = await setUp({ features: ['LOBBY', 'JOIN'] });
  Object.assign(answers, { 'POST /api/v1/calls?userId=me': 500 });
  await press(/create.lobby/);
  await press(/Kim@/);
  await press(/start.lobby/);
  Object.assign(answers, { 'POST /api/v1/calls?userId=me': call });
  opened.mockReturnValueOnce(false);
  await press(/start.lobby/);
  expect(requests.at(-1)?.body).toMatchObject({ participants: [kim], obj: true });
  expect(said).toHaveBeenCalledWith({ text: 'general.label.error', type: 'error' });
  await press(/start.lobby/);
  expect(opened).toHaveBeenLastCalledWith('JOIN', {
    joinID: 'c1/i1',
    role: 'receiver',
    joinPerIntent: null,
    autoJoin: true,
  });
  expect(screen.queryByRole('checkbox')).toBeNull();
});

it('starts a group call with nobody yet, for those who will come by its link', async () => {
  const { answers, opened, requests } = await setUp({ features: ['LOBBY', 'JOIN'] });
  answers['POST /api/v1/calls?userId=me'] = { callID: 'c1', defaultInvitationID: 'i1' };
  await press(/create.lobby/);
  await press(/start.lobby/);
  expect(requests.at(-1)?.body).toMatchObject({ participants: [] });
  expect(opened).toHaveBeenCalledWith('JOIN', expect.objectContaining({ joinID: 'c1/i1' }));
});

/** Starts a group call that the server has yet to answer. */
async function startCall() {
  const list = await setUp({ features: ['LOBBY', 'JOIN'] });
  const { answer, arrive } = lateAnswer();
  list.answers['POST /api/v1/calls?userId=me'] = answer;
  await press(/create.lobby/);
  await press(/Kim@/);
  await press(/start.lobby/);
  return { ...list, arrive };
}

it('asks for the same group call again when the answer got lost', async () => {
  const { answers, arrive, opened, requests } = await startCall();
  answers['POST /api/v1/calls?userId=me'] = { callID: 'c1', defaultInvitationID: 'i1' };
  await act(async () => arrive(0));
  expect(opened).toHaveBeenCalledWith('JOIN', expect.objectContaining({ joinID: 'c1/i1' }));
  const [first, again] = requests.slice(-2).map(({ body }) => body);
  expect(again).toEqual(first);
});

it.each(['cancels', 'leaves the page'])(
  'begins no group call for somebody who %s while it is made, and ends it for those who were asked',
  async (way) => {
    const { arrive, opened, requests } = await startCall();
    if (way === 'cancels') await press(/list.cancel/);
    else cleanup();
    await act(async () => arrive({ callID: 'c1', defaultInvitationID: 'i1' }));
    expect(opened).not.toHaveBeenCalledWith('JOIN', expect.anything());
    expect(requests.at(-1)).toMatchObject({ call: 'DELETE /api/callControl/c1' });
  },
);

it('leads the keys to the way back when people are to be chosen, and from there', async () => {
  await setUp({ features: ['LOBBY', 'JOIN'] });
  await press(/create.lobby/);
  expect(document.activeElement).toBe(screen.getByRole('button', { name: /list.cancel/ }));
  await press(/list.cancel/);
  expect(document.activeElement).toBe(screen.getByRole('button', { name: /create.lobby/ }));
});

it('names each contact by group and place on glasses that listen, and asks for no machine', async () => {
  const { openDialogAndCallUser } = await setUp({
    platform: { vuzix: true, hmt1: true },
    features: ['MACHINES'],
    tables: { en: { 'dialog.contacts.button.call': '{{num}}' } },
  });
  expect(screen.queryByRole('searchbox')).toBeNull();
  await press('B1');
  expect(openDialogAndCallUser).toHaveBeenCalledWith(kim, null);
});

it('shows many contacts at once on glasses, which have nothing to search with', async () => {
  const { openDialogAndCallUser } = await setUp({
    platform: { vuzix: true },
    answers: { 'GET /api/users/me/contacts/metadata': { count: 101 } },
  });
  await press(/Kim@/);
  expect(openDialogAndCallUser).toHaveBeenCalledWith(kim, null);
});
