// @vitest-environment happy-dom
// The test environment follows links before the page hears of the press.
// @vitest-environment-options { "settings": { "navigation": { "disableChildPageNavigation": true } } }
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import { state } from '../../../shared/state.ts';
import { createIntent } from './intent.ts';
import { createLinkService } from './linkService.ts';

const logger = { dev() {}, error() {} };

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function startIntent({ path = '/', launchurl = '', callID = '' }) {
  history.replaceState(null, '', path);
  const go = vi.fn<(name: string, params?: object) => Promise<boolean>>(async () => true);
  const said: string[] = [];
  const intent = createIntent({
    broadcasts: { send() {} },
    callControl: { getCallID: () => callID },
    feature: { explainClosed() {} },
    logger,
    page: { launchurl },
    platform: { isPhoneApp: false, desktopApp: false },
    router: { current: state(null), go, has: (name) => name !== 'CHAT' },
    storage: { app: { scheme: 'noxa' }, features: { state: { default: { all: 'DASHBOARD' } } } } as never,
    toast: {
      show({ text }) {
        said.push(text);
        return () => {};
      },
    },
  });
  vi.runAllTimers();
  return { intent, said, went: () => go.mock.calls };
}

it('opens what the page was called with, and nothing that the router knows better', () => {
  const query = `?refdata=${encodeURIComponent('{"title":"Pump"}')}`;
  const { intent, went } = startIntent({ path: `/provide-service/123456789/12345${query}` });
  const params = { serviceId: '123456789', password: '12345' };
  expect(went()).toEqual([['PROVIDE_SERVICE', { ...params, refdata: '{"title":"Pump"}' }]]);
  expect(intent.getIntentState().params).toMatchObject({
    ...params,
    joinID: null,
    refdata: { title: 'Pump' },
  });
  expect(intent.getIntentUrl()).toBe(`noxa://provide-service/123456789/12345${query}`);
  intent.resetIntentState();
  expect(intent.getIntentState().state).toBeNull();
});

it.each(['/', '/training', '/products/1', '/provide-service'])('leaves %s to the router', (path) => {
  expect(startIntent({ path }).went()).toEqual([]);
});

it('follows links from before the start and those that come later', () => {
  const { went } = startIntent({ launchurl: 'noxa://login' });
  for (const launchurl of ['noxa://contacts', 'noxa://chat', 'no address', '']) {
    document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl } }));
  }
  vi.runAllTimers();
  expect(went().map(([name]) => name)).toEqual(['login', 'contacts', 'DASHBOARD', 'DASHBOARD']);
});

it('no link ends a running call', () => {
  const { said, went } = startIntent({ callID: 'c1' });
  for (const launchurl of ['noxa://join/call/invitation', 'noxa://join/c1/invitation'])
    document.dispatchEvent(new CustomEvent('launchurlEvent', { detail: { launchurl } }));
  vi.runAllTimers();
  expect([went(), said]).toEqual([[], ['general.error.alreadyInAConference']]);
});

it.each([
  ['https://x.example/', 'https://x.example/'],
  ['mailto:a@x.example', 'mailto:a@x.example'],
  ['javascript:alert(1)', undefined],
  ['noxa://admin', undefined],
])('a link to %s leads out of the client, once and without an opener', (href, opened) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const openOutside = vi.fn<(...what: string[]) => void>();
  const inside = createLinkService({ logger, platform: { androidApp: false }, host: { openOutside } });
  const inBrowser = createLinkService({ logger, platform: { androidApp: false }, host: {} });
  for (const [service, spy, call] of [
    [inBrowser, open, [opened, '_blank', 'noopener,external,nofollow']],
    [inside, openOutside, [opened, '_system', 'external,nofollow']],
  ] as const) {
    document.body.innerHTML = '<main><div id="text"></div></main>';
    service.start('main');
    service.start('#text');
    vi.runAllTimers();
    document.querySelector('#text')!.innerHTML =
      `<a href="${href}" target="_blank" rel="external nofollow"><b>Go</b></a>`;
    document.querySelector('b')!.click();
    expect(spy.mock.calls).toEqual(opened ? [call] : []);
  }
});

it.each([
  [
    'JOIN',
    '/join/0b0e7f0c-52a1-4c6e-9d5b-3f2f6f1d8a11?role=receiver',
    { joinID: '0b0e7f0c-52a1-4c6e-9d5b-3f2f6f1d8a11', joinPerIntent: true, role: 'receiver' },
  ],
  [
    'SCHEDULING_JOIN',
    '/join/call/invitation?role=receiver',
    { joinID: 'call/invitation', joinPerIntent: true, role: 'receiver' },
  ],
  ['ADMIN', '/admin?view=teams', { view: 'teams' }],
])('a link to %s, which is also read after a reload, keeps what it names', (state, path, params) => {
  expect(startIntent({ path }).went()).toEqual([[state, params]]);
});
