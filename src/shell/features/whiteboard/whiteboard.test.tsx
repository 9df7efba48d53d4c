// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';

import { senderInCall } from '../collaboration/testing.tsx';
import { loadPicture } from './pictures.ts';
import whiteboard from './plugin.ts';

vi.mock('./pictures.ts', () => ({
  emptyPicture: () => 'data:image/png;base64,empty',
  loadPicture: vi.fn(async (address: string) => {
    if (address.includes('missing')) throw new Error('Not found');
    return Object.assign(new Image(), { width: 640, height: 480 });
  }),
}));
vi.mock('../../../shared/pause.ts', () => ({ pause: async () => {} }));

beforeAll(
  () =>
    Promise.all([
      import('./dialog/showBoard.ts'),
      import('../../core/overlays/Confirm.tsx'),
      import('../../frame/hosts/DialogWindow.tsx'),
    ]),
  60_000,
);
afterEach(cleanup);

async function inCall(situation: Parameters<typeof senderInCall>[0] = {}) {
  const call = await senderInCall({ plugins: [whiteboard], ...situation });
  return {
    ...call,
    invite: (data = 'https://other.example/a.jpg') => call.hear('whiteboard', 'INVITE', { data }),
    say: (message: string) => call.hear('whiteboard', 'MESSAGE', { message, shape: { formName: 'rect' } }),
  };
}

const BOARD = 'dialog.whiteboard.ariaLabel.board';
const OFFER = 'dialog.whiteboard.confirm.title';
const button = (name: string) => screen.queryByRole('button', { name });
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));

test.each([true, false])(
  'a camera that was on (%s) is off for the board, and afterwards as before',
  async (isCameraOn) => {
    const call = await inCall({ isCameraOn });
    call.invite();
    call.invite('https://other.example/b.jpg');
    await screen.findByText(BOARD);
    expect(call.isCameraOn()).toBe(false);
    expect(call.told('whiteboard')[0]).toEqual({ message: 'READY' });
    call.say('BYE');
    expect([call.isCameraOn(), call.shell.dialogs.isOpen()]).toEqual([isCameraOn, false]);
  },
);

test('an invitation loads pictures only, with the token on the own server', async () => {
  const { shell, invite } = await inCall();
  shell.storage.data.serviceToken = 'secret';
  const own = `${shell.storage.data.credentials.hostname}/api/snapshots/c1/a.jpg`;
  vi.mocked(loadPicture).mockClear();
  for (const data of ['data:text/html,x', 'file:///etc/passwd', own, own]) invite(data);
  await screen.findByText(BOARD);
  expect(vi.mocked(loadPicture).mock.calls).toEqual([[`${own}?service_token=secret`]]);
});

test('what is drawn before the dialog opens is kept; a failed save at closing can be tried again', async () => {
  const { invite, say, answers, requests, said } = await inCall({
    answers: { 'POST /api/snapshots/save': 500 },
  });
  invite();
  say('DRAW');
  await screen.findByText(BOARD);
  say('BYE');
  await press('general.button.save');
  await screen.findByText('dialog.whiteboard.confirm.notSaved');
  Object.assign(answers, { 'POST /api/snapshots/save': {} });
  await press('general.button.tryAgain');
  await waitFor(() => expect(said).toHaveBeenCalledWith(expect.objectContaining({ type: 'success' })));
  expect(requests.at(-1)?.body).toMatchObject({ callID: 'c1', id: 'me@example.com' });
});

test('a board on another picture waits for the answer to the save offer', async () => {
  const { invite, say } = await inCall();
  invite();
  await screen.findByText(BOARD);
  say('DRAW');
  invite('https://other.example/b.jpg');
  await screen.findByText(OFFER);
  expect(screen.queryByText(BOARD)).toBeNull();
  await press('general.button.noSave');
  await screen.findByText(BOARD);
});

test.each([
  ['disconnect', 'WHITEBOARD:DIALOG:REJECT'],
  ['hang-up', 'WHITEBOARD:DIALOG:SUCCESS'],
] as const)('a %s closes the board with %s, and not the dialog beneath', async (how, news) => {
  const { shell } = await inCall();
  const ended = vi.fn();
  shell.broadcasts.on(news, ended);
  act(() => void shell.dialogs.show(() => 'files', {}, { plain: true }));
  shell.broadcasts.send('callControl:START:whiteboard:empty', { multiple: true });
  await screen.findByText(BOARD);
  act(() => (how === 'disconnect' ? shell.app.trigger('disconnect') : shell.callControl.hangUp()));
  expect([ended.mock.calls.length, screen.getByRole('dialog').textContent]).toEqual([1, 'files']);
});

test.each(['before', 'after'])(
  'who lost the line has what was drawn %s, unless the board was closed meanwhile; any other board is empty',
  async (when) => {
    const { shell, say } = await inCall();
    async function join(address: string) {
      shell.broadcasts.send('callControl:START:whiteboard:url', { address, multiple: false });
      await press('general.label.more');
      const undo = await screen.findByRole('button', { name: 'dialog.whiteboard.ariaLabel.undo' });
      return undo.getAttribute('aria-disabled') === 'false';
    }
    const loseLine = () => act(() => void shell.app.trigger('disconnect'));
    const before = await join('a.jpg');
    if (when === 'before') act(() => void say('DRAW'));
    loseLine();
    if (when === 'after') say('DRAW');
    const after = await join('a.jpg');
    loseLine();
    say('BYE');
    const anew = await join('a.jpg');
    act(() => void say('DRAW'));
    loseLine();
    expect([before, after, anew, await join('b.jpg')]).toEqual([false, true, false, false]);
  },
);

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
  expect([sent, shell.dialogs.isOpen()]).toEqual([last ? [{ message: last }] : [], false]);
});

test('a board that is about to open gives way to a file that another member opens', async () => {
  const { shell, invite, told, isCameraOn } = await inCall();
  invite();
  act(() => shell.broadcasts.send('syncfeature:invited'));
  expect([told('whiteboard'), isCameraOn()]).toEqual([[{ message: 'READY' }], true]);
});

test('who comes back to the call finds the empty board, not the snapshot that it took the place of', async () => {
  const { shell } = await inCall();
  shell.broadcasts.send('callControl:START:whiteboard:url', { address: 'a.jpg', multiple: false });
  await screen.findByText(BOARD);
  act(() => shell.broadcasts.send('callControl:START:whiteboard:empty', undefined));
  expect(shell.rcMessenger.send).toHaveBeenCalledWith('conference:feature-close', { feature: 'whiteboard' });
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

test('a picture that does not load says so, and the board can be left', async () => {
  const { invite, isCameraOn } = await inCall();
  invite('https://other.example/missing.jpg');
  await screen.findByText('dialog.whiteboard.text.pictureNotLoaded');
  await press('dialog.whiteboard.button.leave');
  await waitFor(() => expect(isCameraOn()).toBe(true));
});

test('on glasses with keys the focus is on the way out, which asks nothing; a technician cannot save', async () => {
  const { invite, told } = await inCall({
    platform: { vuzix: true },
    user: { email: 'me@example.com', role: 'technician' },
  });
  invite();
  await press('general.label.more');
  expect(document.activeElement).toBe(button('general.button.close'));
  expect(['save', 'color'].map((name) => button(`dialog.whiteboard.ariaLabel.${name}`))).toEqual([
    null,
    null,
  ]);
  await press('general.button.close');
  expect(told('whiteboard').at(-1)).toEqual({ message: 'BYE' });
});
