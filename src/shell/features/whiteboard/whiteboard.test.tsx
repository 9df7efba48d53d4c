// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';

import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { leaveDialog, topmostDialog } from '../../../ui/dialogs/leaveDialog.ts';
import { settle } from '../../core/fakes.ts';
import { BACK_BUTTON } from '../../core/overlays/dialogs.ts';
import type { Shell } from '../../core/shell.ts';
import { reportMedia } from '../call/testing.ts';
import { senderInCall } from '../collaboration/testing.tsx';
import { createVideoSessionPlayerService } from '../collaboration/viewers/syncService.ts';
import { loadPicture } from './pictures.ts';
import { createWhiteboard } from './whiteboard.ts';

vi.mock('./pictures.ts', () => ({
  emptyPicture: () => 'data:image/png;base64,empty',
  loadPicture: vi.fn(async (address: string) => {
    if (address.includes('missing')) throw new Error('Not found');
    return Object.assign(new Image(), { width: 640, height: 480 });
  }),
}));
vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));
vi.mock('../../../shared/loadCode.ts', async (load) => {
  const module = await load<typeof import('../../../shared/loadCode.ts')>();
  return { ...module, loadCode: vi.fn(module.loadCode) };
});

beforeAll(
  () =>
    Promise.all([
      import('./dialog/showBoard.ts'),
      import('../../core/overlays/Confirm.tsx'),
      import('../../components/Themed.tsx'),
    ]),
  60_000,
);
afterEach(cleanup);

async function inCall(situation: Parameters<typeof senderInCall>[0] = {}) {
  const call = await senderInCall({ plugins: [{ atStart: [createWhiteboard] }], ...situation });
  const snapshots = `${call.shell.storage.data.credentials.hostname}/api/snapshots/c1/`;
  return {
    ...call,
    invite: (data = 'a.jpg') =>
      call.hear('whiteboard', 'INVITE', { data: data.includes(':') ? data : snapshots + data }),
    say: (message: string) => call.hear('whiteboard', 'MESSAGE', { message, shape: { formName: 'rect' } }),
  };
}

const BOARD = 'dialog.whiteboard.ariaLabel.board';
const OFFER = 'dialog.whiteboard.confirm.title';
const button = (name: string) => screen.queryByRole('button', { name });
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));

async function draw() {
  const board = await screen.findByRole('application');
  for (const key of ['Enter', 'ArrowRight']) fireEvent.keyDown(board, { key });
  fireEvent.blur(board);
}

// It comes first: the boards of earlier tests would ask, too.
test('who loads the page anew is asked while a drawing outside a call is not saved', async () => {
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { shell } = await inCall();
  shell.callControl.hangUp();
  shell.broadcasts.send('callControl:START:whiteboard:url', { address: 'a.jpg', multiple: true });
  await screen.findByText(BOARD);
  expect(isAsked()).toBe(false);
  await draw();
  expect(isAsked()).toBe(true);
  await press('general.button.close');
  await press('general.button.yes');
  await screen.findByText(OFFER);
  expect(isAsked()).toBe(true);
  await press('general.button.save');
  await waitFor(() => expect(isAsked()).toBe(false));
});

test.each([true, false])(
  'a camera that was on (%s) is off for the board, and afterwards as before',
  async (isCameraOn) => {
    const call = await inCall({ isCameraOn });
    call.invite();
    call.invite('b.jpg');
    await screen.findByText(BOARD);
    expect(call.isCameraOn()).toBe(false);
    expect(call.told('whiteboard')).toContainEqual({ message: 'READY' });
    call.say('BYE');
    expect([call.isCameraOn(), call.shell.dialogs.isOpen()]).toEqual([isCameraOn, false]);
  },
);

test('an invitation loads pictures only, with the token on the own server', async () => {
  const { shell, invite } = await inCall();
  shell.storage.data.serviceToken = 'secret';
  const own = `${shell.storage.data.credentials.hostname}/api/snapshots/c1/a.jpg`;
  vi.mocked(loadPicture).mockClear();
  for (const data of ['data:text/html,x', 'file:///etc/passwd', own]) invite(data);
  await screen.findByText(BOARD);
  expect(vi.mocked(loadPicture).mock.calls).toEqual([[`${own}?service_token=secret`]]);
});

test('a picture on another server waits for a press, while the others draw on it', async () => {
  const { shell, invite, say } = await inCall();
  vi.mocked(loadPicture).mockClear();
  invite('https://other.example/a.jpg');
  say('DRAW');
  await screen.findByText('dialog.otherServer.text');
  expect([vi.mocked(loadPicture).mock.calls, screen.queryByText(BOARD)]).toEqual([[], null]);
  await press('general.button.yes');
  await screen.findByText(BOARD);
  expect(vi.mocked(loadPicture).mock.calls).toEqual([['https://other.example/a.jpg']]);
  await draw();

  // A member who has not seen the picture has nothing to save.
  invite('https://other.example/b.jpg');
  await screen.findByText('dialog.otherServer.text');
  say('DRAW');
  say('BYE');
  await waitFor(() => expect(shell.dialogs.open.get()).toHaveLength(1));
});

test('who is signed out while drawing is not asked to save what nobody could save any more', async () => {
  const { invite, receive, shell } = await inCall();
  invite();
  await draw();
  const asked = vi.spyOn(shell.dialogs, 'show');
  await act(async () => {
    receive('connection:logout', {});
    await settle();
    await settle();
  });
  expect([asked.mock.calls, shell.dialogs.isOpen()]).toEqual([[], false]);
});

test('a failed save at closing can be tried again', async () => {
  const { invite, say, answers, requests, said } = await inCall({
    answers: { 'POST /api/snapshots/save': 500 },
  });
  invite();
  await draw();
  say('BYE');
  await press('general.button.save');
  await screen.findByText('dialog.whiteboard.confirm.notSaved');
  Object.assign(answers, { 'POST /api/snapshots/save': {} });
  await press('general.button.tryAgain');
  await waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'success' })));
  expect(requests.at(-1)?.body).toMatchObject({ callID: 'c1', id: 'me@example.com' });
});

test('a board is saved also when its last stroke comes back from the server only during the save', async () => {
  const { invite, say, hear, told, said } = await inCall();
  invite();
  await draw();
  await press('general.label.more');
  await press('dialog.whiteboard.ariaLabel.save');
  for (const body of told('whiteboard')) hear('whiteboard', 'MESSAGE', body);
  await waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'success' })));
  say('BYE');
  await act(settle);
  expect(screen.queryByText(OFFER)).toBeNull();
});

test('who hangs up can still save their drawing, to the call in which they made it, also during the next', async () => {
  const { shell, invite, requests, enterCall } = await inCall();
  invite();
  await draw();
  act(() => shell.callControl.hangUp());
  await screen.findByText(OFFER);
  await enterCall('c2');
  await press('general.button.save');
  await waitFor(() => expect(requests.at(-1)?.body).toMatchObject({ callID: 'c1' }));
});

test.each([
  ['signed in', {}, 1],
  ['a guest', { user: {} }, 0],
])('who is %s is asked to save what the others drew: %j %i', async (_, situation, times) => {
  const { shell, invite, say } = await inCall(situation);
  invite();
  await screen.findByText(BOARD);
  say('DRAW');
  say('BYE');
  await act(settle);
  expect(shell.dialogs.open.get()).toHaveLength(times);
});

test('Escape and Back throw no drawing away', async () => {
  const { invite, say, requests } = await inCall();
  invite();
  await draw();
  say('BYE');
  fireEvent.keyDown(await screen.findByText(OFFER), { key: 'Escape' });
  await waitFor(() => expect(requests.at(-1)?.call).toBe('POST /api/snapshots/save'));
});

test("the phone's back button closes the board for all, as the cross does", async () => {
  const { shell, invite, told } = await inCall();
  invite();
  await screen.findByText(BOARD);
  await act(async () => shell.dialogs.open.get()[0]!.cancel(BACK_BUTTON));
  expect(told('whiteboard').at(-1)).toMatchObject({ message: 'BYE' });
  expect(shell.rcMessenger.send).toHaveBeenCalledWith('conference:feature-close', { feature: 'whiteboard' });
});

test.each([
  ['shared file', 'WHITEBOARD:DIALOG:REJECT'],
  ['hang-up', 'WHITEBOARD:DIALOG:SUCCESS'],
] as const)('a %s closes the board with %s, and not the dialog beneath', async (how, news) => {
  const { shell } = await inCall();
  const ended = vi.fn();
  shell.broadcasts.on(news, ended);
  act(() => void shell.dialogs.show(() => 'files', {}, { plain: true }));
  shell.broadcasts.send('callControl:START:whiteboard:empty', { multiple: true });
  await screen.findByText(BOARD);
  act(() => (how === 'hang-up' ? shell.callControl.hangUp() : shell.broadcasts.send('syncfeature:invited')));
  expect([ended.mock.calls.length, screen.getByRole('dialog').textContent]).toEqual([1, 'files']);
});

test.each(['in', 'outside'])(
  'a picture %s a call stays on a lost line, and what is typed on it',
  async (where) => {
    const { shell } = await inCall();
    if (where === 'outside') shell.callControl.hangUp();
    shell.broadcasts.send('callControl:START:whiteboard:url', { address: 'a.jpg', multiple: true });
    await press('dialog.whiteboard.ariaLabel.drawingTool');
    await press('dialog.whiteboard.ariaLabel.text');
    fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'valve' } });
    const board = screen.getByText(BOARD);
    for (const event of ['disconnect', 'register'] as const) {
      await act(async () => shell.app.trigger(event));
      expect(screen.getByRole<HTMLInputElement>('textbox')).toHaveProperty('value', 'valve');
    }
    expect(screen.getByText(BOARD)).toBe(board);
  },
);

test('the board of somebody who is signed out without a line does not come back for the next person', async () => {
  const { shell } = await inCall();
  shell.callControl.hangUp();
  shell.broadcasts.send('callControl:START:whiteboard:empty', { multiple: true });
  await draw();
  act(() => void shell.app.trigger('disconnect'));
  await act(() => shell.auth.logout());
  act(() => void shell.app.trigger('register'));
  await settle();
  expect(screen.queryByText(BOARD)).toBeNull();
});

test.each([
  ['disconnect', 1],
  ['hang-up', 0],
] as const)('of a line that is half drawn at a %s, the others get %i', async (how, lines) => {
  const { shell, told } = await inCall();
  shell.broadcasts.send('callControl:START:whiteboard:empty', undefined);
  const board = await screen.findByRole('application');
  for (const key of ['Enter', 'ArrowRight']) fireEvent.keyDown(board, { key });
  act(() => (how === 'disconnect' ? shell.app.trigger('disconnect') : shell.callControl.hangUp()));
  fireEvent.blur(board);
  const drawn = told('whiteboard').filter((body) => fieldsOf(body).message === 'DRAW');
  expect(drawn).toHaveLength(lines);
});

test('a board that is opened without a line, before its code is there, comes with the line', async () => {
  const { shell } = await inCall();
  const tell = vi.spyOn(shell.toast, 'show');
  act(() => void shell.app.trigger('disconnect'));
  shell.socket.connected = false;
  vi.mocked(loadCode).mockRejectedValueOnce(new TypeError('Failed to fetch'));
  shell.broadcasts.send('callControl:START:whiteboard:empty', undefined);
  await screen.findByText(BOARD);
  expect(tell).not.toHaveBeenCalled();
});

test('a board that others closed while the line was lost stays closed, and its drawing can be saved', async () => {
  const { shell, say } = await inCall();
  const start = { address: 'a.jpg', multiple: false, isSpectator: false };
  shell.broadcasts.send('callControl:START:whiteboard:url', start);
  await draw();
  act(() => void shell.app.trigger('disconnect'));
  say('BYE');
  shell.broadcasts.send('callControl:START:whiteboard:url', start);
  await press('general.button.noSave');
  expect(shell.dialogs.isOpen()).toBe(false);
});

test.each([
  [100, 'everybody', 'BYE'],
  [60_000, 'this member alone', undefined],
])('a file that another member opens %s ms after the own board takes it from %s', async (ms, _, last) => {
  const { shell, told } = await inCall();
  shell.broadcasts.send('callControl:START:whiteboard:empty', undefined);
  await screen.findByText(BOARD);
  const before = told('whiteboard').length;
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + ms);
  act(() => shell.broadcasts.send('syncfeature:invited'));
  clock.mockRestore();
  const sent = told('whiteboard').slice(before);
  expect([sent.map((body) => fieldsOf(body).message), shell.dialogs.isOpen()]).toEqual([
    last ? [last] : [],
    false,
  ]);
});

test.each([
  ['anna@example.com', 'file'],
  ['zoe@example.com', 'board'],
])('when this member opens a board and %s a file at once, the %s stays for all', async (id, stays) => {
  const { shell, receive } = await inCall({
    plugins: [{ atStart: [createWhiteboard, createVideoSessionPlayerService] }],
  });
  shell.broadcasts.send('callControl:START:whiteboard:empty', undefined);
  await screen.findByText(BOARD);
  const from = { id, name: '' };
  const invite = { method: 'INVITE', callID: 'c1', from, data: { url: 'https://a.example/film.mp4' } };
  await act(async () => receive('videosession:syncMessage', invite));
  expect([screen.queryByText(BOARD) !== null, shell.dialogs.open.get().length]).toEqual([
    stays === 'board',
    1,
  ]);
});

test('a board that is about to open gives way to a file that another member opens', async () => {
  const { shell, invite, told, isCameraOn } = await inCall();
  invite();
  act(() => shell.broadcasts.send('syncfeature:invited'));
  expect([told('whiteboard').at(-1), isCameraOn()]).toEqual([{ message: 'READY' }, true]);
});

test.each([
  [
    'empty board',
    ({ broadcasts }: Shell) => broadcasts.send('callControl:START:whiteboard:empty', undefined),
  ],
  ['film', (shell: Shell) => shell.service(createVideoSessionPlayerService).sync({ _id: 'film' })],
])('who joins later finds the %s, not the snapshot that it took the place of', async (_, open) => {
  const { shell } = await inCall();
  shell.broadcasts.send('callControl:START:whiteboard:url', { address: 'a.jpg', multiple: false });
  await screen.findByText(BOARD);
  act(() => open(shell));
  expect(shell.rcMessenger.send).toHaveBeenCalledWith('conference:feature-close', { feature: 'whiteboard' });
});

test.each([
  ['with a way back to it', ['SPLITVIEW'], true],
  ['also where nothing divides the screen', [], false],
])(
  'Back leads who only watches the board to the call, %s, and closes it for nobody',
  async (_, features, isKept) => {
    const { shell, receive, told } = await inCall({ platform: { android: true }, features });
    const participants = [shell.callControl.getCurrentUserOrId(), { id: 'other@example.com', name: 'Other' }];
    act(() => receive('callControl:userJoined', { callID: 'c1', participants }));
    const board = { address: 'a.jpg', multiple: false, isSpectator: true };
    shell.broadcasts.send('callControl:START:whiteboard:url', board);
    await screen.findByText(BOARD);
    const sees = () => [shell.dialogs.isOpen(), shell.dialogs.sight().front !== undefined];
    expect(sees()).toEqual([true, true]);
    await act(async () => leaveDialog(topmostDialog(document)!));
    expect(sees()).toEqual([isKept, false]);
    expect(told('whiteboard')).not.toContainEqual(expect.objectContaining({ message: 'BYE' }));
  },
);

test('Escape closes the palette, not the board', async () => {
  const { invite } = await inCall();
  invite();
  const palette = 'dialog.whiteboard.ariaLabel.color';
  await press(palette);
  const swatch = await screen.findByRole('button', { name: 'dialog.whiteboard.color.green' });
  fireEvent.keyDown(swatch, { key: 'Escape' });
  expect(button('dialog.whiteboard.color.green')).toBeNull();
  expect(document.activeElement).toBe(button(palette));
});

test('a text that is still typed when the board closes for all reaches the others first', async () => {
  const { invite, told } = await inCall();
  invite();
  await press('dialog.whiteboard.ariaLabel.drawingTool');
  await press('dialog.whiteboard.ariaLabel.text');
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: 'Valve' } });
  await press('general.button.close');
  await press('general.button.yes');
  await waitFor(() => expect(told('whiteboard').at(-1)).toMatchObject({ message: 'BYE' }));
  expect(told('whiteboard').at(-2)).toMatchObject({ message: 'DRAW', shape: { text: 'Valve' } });
});

test('a text that the keys have placed goes out by the next Enter', async () => {
  const { invite, told } = await inCall();
  invite();
  await press('dialog.whiteboard.ariaLabel.drawingTool');
  await press('dialog.whiteboard.ariaLabel.text');
  const field = await screen.findByRole('textbox');
  fireEvent.change(field, { target: { value: 'Valve' } });
  const board = await screen.findByRole('application');
  board.focus();
  fireEvent.keyDown(board, { key: 'Enter' });
  expect(document.activeElement).toBe(field);
  fireEvent.submit(field);
  expect(told('whiteboard')).toContainEqual(
    expect.objectContaining({ message: 'DRAW', shape: expect.objectContaining({ text: 'Valve' }) }),
  );
});

test('whose role becomes a restricted one only watches the board, until it is a full one again', async () => {
  const { shell, invite } = await inCall();
  invite();
  await screen.findByRole('application');
  const offers = () => [button('general.button.close') !== null, screen.queryByRole('application') !== null];
  for (const isRestricted of [true, false]) {
    reportMedia(shell, { isRestricted });
    expect(offers()).toEqual([!isRestricted, !isRestricted]);
  }
});

test('only the board that was joined as a spectator has no toolbar', async () => {
  const { shell, invite, say } = await inCall();
  shell.feature.setFeatureMode('spectator');
  shell.broadcasts.send('callControl:START:whiteboard:url', {
    address: 'a.jpg',
    multiple: false,
    isSpectator: true,
  });
  await screen.findByText(BOARD);
  expect(button('general.button.close')).toBeNull();
  say('BYE');
  invite();
  await screen.findByRole('button', { name: 'general.button.close' });
});

test.each(['invited', 'listed'])(
  'a picture that a bad line did not bring to the %s board is there at the next try, with what others drew',
  async (way) => {
    const { shell, invite, say, told } = await inCall();
    vi.mocked(loadPicture).mockRejectedValueOnce(new Error('Connection reset'));
    const start = { address: 'a.jpg', multiple: false, isSpectator: false };
    if (way === 'invited') invite();
    else shell.broadcasts.send('callControl:START:whiteboard:url', start);
    say('DRAW');
    await press('general.button.tryAgain');
    await screen.findByText(BOARD);
    await press('general.label.more');
    await press('dialog.whiteboard.ariaLabel.undo');
    expect(told('whiteboard').at(-1)).toMatchObject({ message: 'UNDO' });
  },
);

test('a picture that does not load says so, and the board can be left with nothing to save', async () => {
  const { shell, invite, say, isCameraOn } = await inCall();
  invite('missing.jpg');
  say('DRAW');
  await screen.findByText('dialog.whiteboard.text.pictureNotLoaded');
  await press('dialog.whiteboard.button.leave');
  await waitFor(() => expect(isCameraOn()).toBe(true));
  await act(settle);
  expect(shell.dialogs.isOpen()).toBe(false);
});

test('on glasses with keys only a step leads to the way out, which asks nothing; a technician cannot save', async () => {
  const { invite, told } = await inCall({
    platform: { vuzix: true },
    user: { email: 'me@example.com', role: 'technician' },
  });
  invite();
  await press('general.label.more');
  // A press that was meant for the call would close the board for everybody.
  expect(document.activeElement).toBe(screen.getByRole('dialog'));
  expect(['save', 'color'].map((name) => button(`dialog.whiteboard.ariaLabel.${name}`))).toEqual([
    null,
    null,
  ]);
  await press('general.button.close');
  expect(told('whiteboard').at(-1)).toMatchObject({ message: 'BYE' });
});
