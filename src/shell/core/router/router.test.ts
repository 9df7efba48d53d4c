/*
 * Checks how addresses turn into transitions and back, and how the router moves between pages,
 * without a browser. An in-memory address bar stands in for the history, and a test can press Back
 * on it. Most tests open a router on a start address, let guards answer, and then compare the
 * shown page with the entries written. A router shows nothing until `start` or `go` has finished a
 * move, so the order of these two calls decides what a test sees.
 */
import { describe, expect, it, vi } from 'vitest';

import {
  createRouter,
  formatUrl,
  parseUrl,
  type AddressBar,
  type RoutePattern,
  type Guard,
  type Transition,
} from './router.ts';
import type { Steps } from './steps.ts';

/**
 * JOIN has all three kinds of parameter: `joinID` takes the rest of the path, `role` stands behind
 * the "?", and `autoJoin` never reaches the address. ERROR is the one dead end.
 */
const routes: RoutePattern[] = [
  { name: 'DASHBOARD', path: '/' },
  { name: 'login', path: '/login' },
  { name: 'conference', path: '/conference' },
  { name: 'ERROR', path: '/error', isDeadEnd: true },
  { name: 'JOIN', path: '/join/:joinID*', query: ['role'], hidden: { autoJoin: false } },
];

/**
 * The last of `entries` is the present address. `back` pushes the address it is given instead of
 * popping one, so a test names where Back leads, and the list grows with it.
 */
function addressBar(url = '/'): AddressBar & { back(url: string): void; entries: string[] } {
  const entries = [url];
  let steps: Steps = [];
  let told = () => {};
  let isHeld = (_isBack: boolean) => false;
  return {
    entries,
    read: () => entries.at(-1) ?? '',
    write(next, how) {
      if (how === 'replace') entries.pop();
      entries.push(next);
      // Inner screens belong to one entry, so a new address starts without any. The router
      // therefore has to call `step` after `write`, or the screens it restores would be lost.
      steps = [];
    },
    steps: () => steps,
    step: (next) => void (steps = next),
    catchBack() {},
    onMove(holds, follow) {
      isHeld = holds;
      told = follow;
    },
    back(to) {
      // A held Back leaves the entries as they were and tells the router nothing.
      if (isHeld(true)) return;
      entries.push(to);
      told();
    },
  };
}

/**
 * The router is handed out before `start`, so a test may add listeners or make a first move while
 * no page shows. Unless a test brings a guard of its own, every move is let through.
 */
function open(url?: string, guard: Guard = () => true) {
  const address = addressBar(url);
  const onUnknown = vi.fn<() => void>();
  const router = createRouter({ routes, address, fallback: { name: 'DASHBOARD', params: {} }, onUnknown });
  router.before(guard);
  const shown = () => router.current.get()?.name;
  return { address, router, shown, onUnknown };
}

/**
 * `start` and `back` return no promise to wait for, so the shown name is polled, each millisecond.
 */
const settled = (shown: () => string | undefined, name: string) =>
  vi.waitFor(() => expect(shown()).toBe(name), { interval: 1 });

describe('addresses', () => {
  it.each<[string, Transition]>([
    ['/', { name: 'DASHBOARD', params: {} }],
    ['/join', { name: 'JOIN', params: {} }],
    ['/join/123?role=first%20one', { name: 'JOIN', params: { joinID: '123', role: 'first one' } }],
    ['/join/call/in%20vite', { name: 'JOIN', params: { joinID: 'call/in vite' } }],
  ])('%s is read and written', (url, transition) => {
    // What is read holds only parameters found in the address. The hidden `autoJoin: false` is
    // missing here because the router adds it when a move is judged, not `parseUrl`.
    expect(parseUrl(routes, url)).toEqual(transition);
    const route = routes.find(({ name }) => name === transition.name)!;
    // A blank has to come back as "%20": `URLSearchParams` writes "first+one", and `formatUrl`
    // replaces the plus.
    expect(formatUrl(route, transition.params)).toBe(url);
  });

  it('keeps hidden parameters out of the address', async () => {
    const { address, router } = open();
    await router.go('JOIN', { joinID: 'a/b', autoJoin: true });
    expect(address.read()).toBe('/join/a/b');
    expect(router.current.get()?.params).toEqual({ joinID: 'a/b', autoJoin: true });
  });
});

describe('moves', () => {
  it('opens the page that the address names, and the start page, with a word, for an unknown address', async () => {
    const known = open('/join/1');
    known.router.start();
    await settled(known.shown, 'JOIN');
    const unknown = open('/nowhere');
    unknown.router.start();
    await settled(unknown.shown, 'DASHBOARD');
    // The unknown address is replaced, not pushed, so Back can't return to it.
    expect(unknown.address.entries).toEqual(['/']);
    // A path that ends in "/index.html" counts as the start page and not as unknown, so
    // `onUnknown` stays silent for it.
    const file = open('/C:/Program%20Files/client/www/index.html');
    file.router.start();
    await settled(file.shown, 'DASHBOARD');
    // An address copied with the end of its sentence still names its page, and the entry is then
    // rewritten as "/login".
    const copied = open('/login).');
    copied.router.start();
    await settled(copied.shown, 'login');
    expect(copied.address.entries).toEqual(['/login']);
    expect([known, unknown, file, copied].map(({ onUnknown }) => onUnknown.mock.calls.length)).toEqual([
      0, 1, 0, 0,
    ]);
  });

  it('opens the start page when the first page is refused, and stays where it is at a later refusal', async () => {
    const { address, router, shown } = open('/conference', ({ name }) => name !== 'conference');
    router.start();
    await settled(shown, 'DASHBOARD');
    // A refused move ends before anything is written, so the entries stay as the start left them.
    expect(await router.go('conference')).toBe(false);
    expect(shown()).toBe('DASHBOARD');
    expect(address.entries).toEqual(['/']);
  });

  it('follows a guard that names another page', async () => {
    // The guard is asked again about the page it named. JOIN passes the second time, and `go`
    // resolves true although another page than the wanted one opened.
    const { router, shown } = open('/', ({ name }) => name !== 'login' || { name: 'JOIN', params: {} });
    expect(await router.go('login')).toBe(true);
    expect(shown()).toBe('JOIN');
  });

  it('ends when guards send a move round and round', async () => {
    // login leads to JOIN and JOIN to login. After ten redirects the router gives up and counts
    // the move as refused, so no page ever shows.
    const { router, shown } = open('/', ({ name }) => ({
      name: name === 'login' ? 'JOIN' : 'login',
      params: {},
    }));
    expect(await router.go('login')).toBe(false);
    expect(shown()).toBeUndefined();
  });

  it('drops a held move when a later one begins', async () => {
    // The guard's promise for login never settles, so that move can only be dropped, and its `go`
    // must not be awaited.
    const { router, shown } = open('/', ({ name }) => (name === 'login' ? new Promise(() => {}) : true));
    const opened = vi.fn();
    router.after(opened);
    router.start();
    void router.go('login');
    await router.go('JOIN');
    expect(shown()).toBe('JOIN');
    // The move from `start` was still being judged when login was asked for, so it is overtaken as
    // well, and JOIN alone is announced.
    expect(opened).toHaveBeenCalledTimes(1);
  });

  it('goes back with the browser', async () => {
    const { address, router, shown } = open();
    // A page has to show before login is opened. With none, `go` would replace the entry, and
    // there would be no "/" to go back to.
    await router.go('DASHBOARD');
    router.start();
    await router.go('login');
    expect(address.entries).toEqual(['/', '/login']);
    address.back('/');
    await settled(shown, 'DASHBOARD');
  });

  it.each([
    ['a page that is held', 'conference'],
    ['a dead end', 'ERROR'],
  ])('does not go back from %s', async (_what, name) => {
    const address = addressBar();
    // Reads `router` before the line that declares it, which works because `holds` is first called
    // when Back is pressed.
    const holds = (): boolean => router.current.get()?.name === 'conference';
    const router = createRouter({ routes, address, fallback: { name: 'DASHBOARD', params: {} }, holds });
    router.start();
    await router.go(name);
    address.back('/login');
    expect(address.read()).toBe(router.href(name));
  });

  it('does not go back into a dead end that was left', async () => {
    const { address, router, shown } = open();
    router.start();
    await router.go('ERROR');
    await router.go('login');
    // login doesn't hold Back, so the router follows it to "/error". As that page isn't the one
    // showing, it counts as stale and the fallback opens.
    address.back('/error');
    await settled(shown, 'DASHBOARD');
  });

  it('gives the address of what a dead end has covered to a reload, with the inner screen', async () => {
    const { address, router } = open();
    router.start();
    await router.go('login');
    router.screens.changed({ from: '/list', to: '/editor' });
    await router.go('ERROR');
    // The second error must not be remembered as the covered page. What was covered is noted only
    // on the way from an ordinary page into a dead end, so it remains "/login" with its two
    // screens.
    await router.go('ERROR', { error: 'another' });
    router.uncover();
    expect(address.read()).toBe('/login');
    expect(address.steps()).toEqual(['/list', '/editor']);
  });

  // The fallback is login here, so the test can't pass just because "/" happens to be the start
  // page.
  it.each(['', '/error'])('opens the start page for the address "%s"', async (url) => {
    const router = createRouter({
      routes,
      address: addressBar(url),
      fallback: { name: 'login', params: {} },
    });
    router.start();
    await settled(() => router.current.get()?.name, 'login');
  });

  it('leads from an inner screen to the first when its page is chosen again, but not when a call ends', async () => {
    const { router } = open();
    const led = vi.fn<(screen?: string) => void>();
    router.screens.onMove(led);
    await router.go('login');
    router.screens.changed({ from: '/list', to: '/edit/1' });
    // With `resumes` and no interrupted page, the same page stays open and its inner screen is
    // left alone.
    await router.go('login', {}, { resumes: true });
    expect(led).not.toHaveBeenCalled();
    await router.go('login');
    // The steps `/list`, `/edit/1` are cut back to `/list`, and the app is led there.
    expect(led).toHaveBeenCalledExactlyOnceWith('/list');
    // Its first screen hears of it, too: another tab may be open there.
    await router.go('login');
    expect(led).toHaveBeenCalledTimes(2);
    // So does who waits to be let into a call, which is no work to come back to.
    router.screens.changed({ from: '/list', to: '/join/call/me' });
    await router.go('login');
    expect(led).toHaveBeenLastCalledWith('/list');
  });

  it('reports a page that cannot be loaded and stays', async () => {
    const onFailure = vi.fn();
    const router = createRouter({
      routes,
      address: addressBar(),
      fallback: { name: 'DASHBOARD', params: {} },
      // The page is loaded before the address or the shown page changes, so a failed load leaves
      // nothing to undo.
      load: ({ name }) => (name === 'login' ? Promise.reject(new Error('offline')) : Promise.resolve()),
      onFailure,
    });
    await router.go('DASHBOARD');
    expect(await router.go('login')).toBe(false);
    expect(onFailure).toHaveBeenCalledOnce();
    expect(router.current.get()?.name).toBe('DASHBOARD');
  });
});
