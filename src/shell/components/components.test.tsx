// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { lateAnswer } from '../core/fakes.ts';
import { testShell } from '../testing.tsx';
import ContextMenu from './ContextMenu.tsx';
import { InfiniteScroll } from './InfiniteScroll.tsx';
import { placeMenu } from './placeMenu.ts';
import { QrcodeView } from './QrcodeView.tsx';
import { logOffEverywhere, UserLogins } from './UserLogins.tsx';

afterEach(cleanup);

const settle = () => act(async () => {});

describe('the code on the whole screen', () => {
  const view = (isVisible: boolean, onClose = () => {}) => (
    <QrcodeView data="secret" title="title" isVisible={isVisible} onClose={onClose} />
  );
  const picture = () => screen.queryByRole('img')?.getAttribute('src');

  it('is drawn once by the server, however often it is looked at', async () => {
    const { show, requests } = await testShell({ answers: { 'POST /api/qrcode': 'data:image/png,x' } });
    const { rerender } = show(view(true));
    await settle();
    expect(picture()).toBe('data:image/png,x');
    for (const isVisible of [false, true]) rerender(view(isVisible));
    await settle();
    expect(requests).toHaveLength(1);
  });

  it('closes with a word when there is none', async () => {
    const onClose = vi.fn<() => void>();
    const { show, said } = await testShell({ answers: { 'POST /api/qrcode': 500 } });
    show(view(true, onClose));
    await settle();
    expect(onClose).toHaveBeenCalledOnce();
    expect(said).toHaveBeenCalledWith({ text: 'general.label.error', type: 'error' });
  });
});

describe('signing out a device', () => {
  const logins = ['here', 'there'].map((token) => ({ token, browser: token, os: 'os', date: '2026-01-01' }));

  async function setUp(answer: unknown) {
    const { shell, show, requests } = await testShell({
      user: { _id: 'ada', role: 'expert' },
      answers: { 'DELETE /api/users/ada/logins/': answer },
    });
    shell.storage.data.token = 'here';
    vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
    const changed = vi.fn<(rest: object[]) => void>();
    const left = vi.fn<() => void>();
    show(<UserLogins logins={logins} onChange={changed} onSignOut={left} />);
    const press = async (name: string) => {
      fireEvent.click(screen.getByRole('button', { name: new RegExp(`: ${name}, os`) }));
      await settle();
    };
    const asked = (method: string) => requests.filter(({ call }) => call.startsWith(method));
    return { shell, asked, changed, left, press };
  }

  it('takes it from the list when the server agrees; this one is left as ever', async () => {
    const { asked, changed, left, press } = await setUp({});
    await press('there');
    expect(changed).toHaveBeenCalledWith([logins[0]]);
    await press('here');
    expect(asked('DELETE').map(({ body }) => body)).toEqual([{ token: 'there' }]);
    expect([left.mock.calls.length, asked('POST /auth/local/logout').length]).toEqual([1, 1]);
  });

  it('two that are ended at once both leave the list', async () => {
    const { shell, show, answers } = await testShell({ user: { _id: 'ada', role: 'expert' } });
    vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
    function List() {
      const [left, setLeft] = useState(logins);
      return <UserLogins logins={left} onChange={setLeft} onSignOut={() => {}} />;
    }
    show(<List />);
    const ends: ReturnType<typeof lateAnswer>['arrive'][] = [];
    for (const { token } of logins) {
      const { answer, arrive } = lateAnswer();
      answers['DELETE /api/users/ada/logins/'] = answer;
      fireEvent.click(screen.getByRole('button', { name: new RegExp(`: ${token}, os`) }));
      await settle();
      ends.push(arrive);
    }
    await act(async () => {
      for (const arrive of ends) arrive({});
      await settle();
    });
    expect(screen.queryAllByRole('listitem')).toEqual([]);
  });

  it('says once what it costs to leave this one, and leaves nothing of it', async () => {
    const { shell, press } = await setUp({});
    shell.keptWork.keep('call new', { title: 'Pump' });
    await press('here');
    const questions = vi.mocked(shell.dialogs.show).mock.calls.map(([, question]) => question);
    expect(questions).toEqual([
      expect.objectContaining({ text: expect.stringContaining('views.shell.confirm.logout.unfinished') }),
    ]);
    await vi.waitFor(async () => expect(await shell.keptWork.isEmpty()).toBe(true));
  });

  it.each([
    ['from everywhere, with the files of what was begun while the sign-in still allows it', {}, true],
    ['from nowhere when the server refuses, and what was written stays', 500, false],
  ])('leaves %s', async (_, answer, hasLeft) => {
    const { shell, requests } = await testShell({
      user: { _id: 'ada', role: 'expert' },
      answers: { 'DELETE /api/files/picture': {}, 'DELETE /api/users/ada/logins': answer },
    });
    vi.spyOn(shell.dialogs, 'show').mockResolvedValue(undefined);
    vi.spyOn(shell.app, 'reload').mockReturnValue();
    shell.keptWork.keep('call new', { uploads: 'picture' });
    const left = vi.fn<() => void>();
    await logOffEverywhere(shell, left).catch(() => {});
    const deletions = requests.map(({ call }) => call).filter((call) => call.startsWith('DELETE'));
    expect(deletions).toEqual(['DELETE /api/files/picture', 'DELETE /api/users/ada/logins']);
    expect([left.mock.calls.length === 1, await shell.keptWork.isEmpty()]).toEqual([hasLeft, hasLeft]);
  });

  it('keeps the list when the server refuses', async () => {
    const { changed, press } = await setUp(403);
    await press('there');
    expect(changed).not.toHaveBeenCalled();
  });
});

it('a long list asks for more once for each arrival at its end', async () => {
  const onMore = vi.fn<() => void>();
  const { show } = await testShell();
  const { container } = show(
    <InfiniteScroll hasMore onMore={onMore}>
      entries
    </InfiniteScroll>,
  );
  const list = container.firstElementChild!;
  Object.defineProperties(list, { clientHeight: { value: 100 }, scrollHeight: { value: 300 } });
  for (const scrollTop of [50, 192, 200, 100, 195]) fireEvent.scroll(list, { target: { scrollTop } });
  expect(onMore).toHaveBeenCalledTimes(2);
});

it('the menu of the desktop program pastes as if somebody typed in the field', async () => {
  const { show } = await testShell();
  const readText = vi.spyOn(navigator.clipboard, 'readText').mockResolvedValue('kim@example.com');
  const typed: unknown[] = [];
  document.execCommand = (command, _, text) => typed.push([document.activeElement, command, text]) > 0;
  show(
    <>
      <input type="email" />
      <ContextMenu />
    </>,
  );
  const field = screen.getByRole('textbox');
  await act(async () => void fireEvent.contextMenu(field));
  await act(async () => void fireEvent.click(screen.getByRole('menuitem', { name: 'general.button.paste' })));
  expect(typed).toEqual([[field, 'insertText', 'kim@example.com']]);
  readText.mockRestore();
});

it('Escape closes the menu of the desktop program first, and then the window below it', async () => {
  const { show } = await testShell();
  const closeWindow = vi.fn<() => void>();
  show(
    <>
      <input onKeyDown={closeWindow} />
      <ContextMenu />
    </>,
  );
  const field = screen.getByRole('textbox');
  await act(async () => void fireEvent.contextMenu(field));
  fireEvent.keyDown(field, { key: 'Escape' });
  expect(screen.queryByRole('menu')).toBeNull();
  expect(closeWindow).not.toHaveBeenCalled();
  fireEvent.keyDown(field, { key: 'Escape' });
  expect(closeWindow).toHaveBeenCalledOnce();
});

it.each([
  [
    { x: 100, y: 100 },
    { left: 108, top: 92 },
  ],
  [
    { x: 950, y: 590 },
    { left: 792, top: 492 },
  ],
])('a menu asked for at %j stands at %j', (pointer, place) => {
  expect(placeMenu(pointer, { width: 200, height: 100 }, { width: 1000, height: 600 })).toEqual(place);
});
