// @vitest-environment happy-dom
import { act } from '@testing-library/react';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { TO_SHELL, TO_WIDGETS, type BridgeMessage } from '../protocol/bridge.ts';
import type { Plugin } from './app/plugin.ts';

const eve = { _id: '1', email: 'eve@example.com', name: 'Eve Expert', role: 'expert', language: 'en' };
const featureList = { enabled: { JOIN: { isEnabled: true } }, optional: {} };
const host = 'http://127.0.0.1:1';
const signedOut = { host, language: 'en', isAuthenticated: false, socketUser: {}, theme: 'light' };
const signedIn = { ...signedOut, token: 'secret', isAuthenticated: true, socketUser: eve };

let life: AbortController;
let calls: string[];
let heard: BridgeMessage[];
/** What the server answers: status by path. */
let me: unknown;
let statuses: Record<string, number>;
let requests: { path: string; token: string | null }[];

/** Plugins in the place of the real features. */
const plugins: Plugin[] = [
  {
    routes: [
      {
        path: '/join/:callId?/:inviteId?',
        signedOut: true,
        screen: ({ params, query }) => <p>{`join ${params.callId} as ${query.get('role')}`}</p>,
      },
    ],
    atStart: [
      ({ shellBridge }) => shellBridge.on('conference-information', ({ callID }) => calls.push(callID)),
    ],
  },
  {
    routes: [
      { path: '/instructions', screen: () => <p>instructions</p>, alwaysDark: true },
      { path: '/products', screen: () => <p>products</p>, authFeatures: ['PRODUCTS_CARE'] },
    ],
  },
];

const say = (eventName: string, content?: unknown) =>
  act(async () => {
    window.dispatchEvent(new CustomEvent(TO_WIDGETS, { detail: { eventName, content } }));
    await vi.dynamicImportSettled();
  });

/** Starts the app at `path` in a frame of a shell that hands over `data` when the app answers. */
async function open(path: string, data?: object) {
  history.replaceState(null, '', path);
  document.body.innerHTML = '<div class="react-root"></div>';
  vi.resetModules();
  const { gather } = await vi.importActual<typeof import('./app/plugin.ts')>('./app/plugin.ts');
  vi.doMock('./app/plugin.ts', () => ({ gather: () => gather(plugins) }));
  await act(() => import('./start.ts'));
  document.addEventListener(
    TO_SHELL,
    (event) => {
      const message = (event as CustomEvent<BridgeMessage>).detail;
      heard.push(message);
      if (message.eventName !== 'communication:ready' || !data) return;
      for (const [eventName, content] of [
        ['features-init', { featureList }],
        ['communication:data', data],
      ]) {
        window.dispatchEvent(new CustomEvent(TO_WIDGETS, { detail: { eventName, content } }));
      }
    },
    { signal: life.signal },
  );
  await say('communication:ready', true);
}

const shown = () => document.querySelector('.react-root')?.textContent;
const isWaiting = () => document.querySelector('.fullscreen-wrapper') !== null;

beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  life = new AbortController();
  const { signal } = life;
  // The app never stops listening; here every test has one of its own.
  const listen = window.addEventListener.bind(window);
  vi.spyOn(window, 'addEventListener').mockImplementation((type: string, listener: any) =>
    listen(type, listener, { signal }),
  );
  // Nor does a notice stop looking for its place.
  const repeat = globalThis.setInterval;
  vi.spyOn(globalThis, 'setInterval').mockImplementation(((...args: Parameters<typeof repeat>) => {
    const timer = repeat(...args);
    signal.addEventListener('abort', () => clearInterval(timer));
    return timer;
  }) as typeof repeat);
  calls = [];
  heard = [];
  statuses = {};
  me = eve;
  requests = [];
  vi.stubGlobal('fetch', async (address: string, { headers }: { headers: Headers }) => {
    const path = new URL(address).pathname;
    requests.push({ path, token: headers.get('Authorization') });
    return Response.json(path === '/api/users/me' ? me : [], { status: statuses[path] ?? 200 });
  });
});

afterEach(() => {
  life.abort();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Puts the app into a page that never answers. */
const embed = () =>
  vi.spyOn(window, 'parent', 'get').mockReturnValue({ postMessage() {} } as unknown as Window);

describe('the start-up gate', () => {
  it('opens with features, address, language and sign-in state, and not before', async () => {
    await open('/widgets/join/1/2?role=sender');
    expect(isWaiting()).toBe(true);
    await say('communication:data', signedOut);
    expect(isWaiting()).toBe(true);
    await say('features-init', { featureList });
    expect(shown()).toBe('join 1 as sender');
  });

  it('says what is missing in the language that has arrived', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    embed();
    await open('/widgets/join/1/2');
    await say('communication:data', { ...signedOut, language: 'de' });
    await act(() => vi.advanceTimersByTimeAsync(15_000));
    expect(document.querySelector('[role=alert]')?.textContent).toContain('Keine Verbindung');
  });

  it('says so in words when nothing arrives', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    embed();
    await open('/widgets/join/1/2');
    await act(() => vi.advanceTimersByTimeAsync(15_000));
    expect(document.querySelector('[role=alert]')?.textContent).toContain('check your connection');
    await say('features-init', { featureList });
    await say('communication:data', signedOut);
    expect(shown()).toContain('join 1');
  });

  it('reads the route behind the "#" of an app build', async () => {
    await open('/widgets/index.html#/join/1/2?role=receiver', signedOut);
    expect(shown()).toBe('join 1 as receiver');
  });

  it('asks for the user with the token of the same hand-over', async () => {
    await open('/widgets/instructions', signedIn);
    expect(requests).toContainEqual({ path: '/api/users/me', token: 'Bearer secret' });
    expect(shown()).toBe('instructions');
  });

  it('sends a signed-out person back from a page that needs a sign-in', async () => {
    await open('/widgets/instructions', signedOut);
    expect(heard).toContainEqual({ eventName: 'redirect-to-dashboard', content: {} });
    expect(shown()).toBe('');
  });

  it('sends nobody back before the server has told whether their last sign-in still holds', async () => {
    const isSentBack = () => heard.some(({ eventName }) => eventName === 'redirect-to-dashboard');
    await open('/widgets/instructions', { ...signedOut, token: 'secret' });
    expect(isSentBack()).toBe(false);
    await say('auth:reset');
    expect(isSentBack()).toBe(true);
  });

  it.each([
    ['/widgets/products', '403'],
    ['/widgets/notauthorized', '403'],
    ['/widgets/nowhere', '404'],
  ])('says at %s that there is nothing to show', async (path, code) => {
    await open(path, signedIn);
    expect(shown()).toContain(code);
  });

  it('changes to the signed-out pages when the shell signs out', async () => {
    await open('/widgets/instructions', signedIn);
    await say('auth:reset');
    expect(heard).toContainEqual({ eventName: 'redirect-to-dashboard', content: {} });
  });
});

describe('a plugin', () => {
  it('hears the shell before any screen is open', async () => {
    await open('/widgets/instructions');
    await say('conference-information', { callID: 'C1' });
    expect([isWaiting(), calls]).toEqual([true, ['C1']]);
  });

  it('may keep a route dark in a light app', async () => {
    await open('/widgets/instructions', signedIn);
    expect(document.body.className).toContain('dark-mode');
    await say('route', '/join/1/2');
    expect(document.body.className).not.toContain('dark-mode');
  });
});

describe('a server that does not tell who is signed in', () => {
  it('ends the sign-in with a 401 only', async () => {
    statuses['/api/users/me'] = 401;
    await open('/widgets/instructions', signedIn);
    expect(heard).toContainEqual({ eventName: 'redirect-to-dashboard', content: {} });
  });

  it.each([
    [503, eve],
    [200, null],
    [200, '<h1>Sign in to the hotel network</h1>'],
  ])(
    'is asked again after %i %j, while the app goes on with the user that was handed over',
    async (status, answer) => {
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      statuses['/api/users/me'] = status;
      me = answer;
      await open('/widgets/instructions', signedIn);
      expect(shown()).toBe('instructions');
      const before = requests.length;
      await act(() => vi.advanceTimersByTimeAsync(2000).then(vi.dynamicImportSettled));
      expect(requests.length).toBeGreaterThan(before);
    },
  );

  it('may fail to tell the training progress', async () => {
    statuses['/api/training/me/progress'] = 500;
    await open('/widgets/instructions', signedIn);
    expect(shown()).toBe('instructions');
  });
});
