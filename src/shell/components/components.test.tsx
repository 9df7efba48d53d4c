// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, describe, expect, it, vi } from 'vitest';

import { fakeFrame } from '../frame/fakeFrame.tsx';
import { InfiniteScroll } from './InfiniteScroll.tsx';
import { placeMenu } from './placeMenu.ts';
import { QrcodeView } from './QrcodeView.tsx';
import { UserLogins } from './UserLogins.tsx';

afterEach(cleanup);

const settle = () => act(async () => {});

describe('the code on the whole screen', () => {
  const view = (isVisible: boolean, onClose = () => {}) => (
    <QrcodeView data="secret" title="title" isVisible={isVisible} onClose={onClose} />
  );
  const picture = () => screen.queryByRole('img')?.getAttribute('src');

  it('is drawn once by the server, however often it is looked at', async () => {
    const call = vi.fn(async () => 'data:image/png,x');
    const { rerender } = fakeFrame({}, { http: { call } }).show(view(true));
    await settle();
    expect(picture()).toBe('data:image/png,x');
    for (const isVisible of [false, true]) rerender(view(isVisible));
    await settle();
    expect(call).toHaveBeenCalledOnce();
  });

  it('closes with a word when there is none', async () => {
    const onClose = vi.fn<() => void>();
    const { show, shell } = fakeFrame({}, { http: { call: () => Promise.reject(new Error('No line')) } });
    show(view(true, onClose));
    await settle();
    expect(onClose).toHaveBeenCalledOnce();
    expect(shell.toast.show).toHaveBeenCalledWith({ text: 'general.label.error', type: 'error' });
  });
});

describe('signing out a device', () => {
  const logins = ['here', 'there'].map((token) => ({ token, browser: token, os: 'os', date: '2026-01-01' }));

  function setUp(deleteLogin: () => Promise<void>) {
    const auth = { getToken: () => 'here', logout: vi.fn(async () => {}), deleteLogin: vi.fn(deleteLogin) };
    const changed = vi.fn<(rest: object[]) => void>();
    const left = vi.fn<() => void>();
    const { show } = fakeFrame({}, { auth, app: { toLocaleString: String } });
    show(<UserLogins logins={logins} onChange={changed} onSignOut={left} />);
    const press = async (name: string) => {
      fireEvent.click(screen.getByRole('button', { name: new RegExp(`: ${name}, os`) }));
      await settle();
    };
    return { auth, changed, left, press };
  }

  it('takes it from the list when the server agrees; this one is left as ever', async () => {
    const { auth, changed, left, press } = setUp(async () => {});
    await press('there');
    expect(changed).toHaveBeenCalledWith([logins[0]]);
    await press('here');
    expect(auth.deleteLogin.mock.calls).toEqual([['there']]);
    expect([left.mock.calls.length, auth.logout.mock.calls.length]).toEqual([1, 1]);
  });

  it('keeps the list when the server refuses', async () => {
    const { changed, press } = setUp(() => Promise.reject(new Error('refused')));
    await press('there');
    expect(changed).not.toHaveBeenCalled();
  });
});

it('a long list asks for more once for each arrival at its end', () => {
  const onMore = vi.fn<() => void>();
  const { show } = fakeFrame();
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
