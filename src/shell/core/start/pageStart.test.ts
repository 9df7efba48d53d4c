// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

import type { Host, PushMessage } from '../host/host.ts';
import { detectPlatform } from '../platform.ts';
import { createPageRecords, initializeApp, takeAccessToken } from './pageStart.ts';

const platformOf = (userAgent: string) =>
  detectPlatform({ userAgent, system: 'Linux', touchPoints: 0, isDesktopHost: false });
const browser = platformOf('Mozilla/5.0 Chrome/156.0');
const androidApp = platformOf(
  'Mozilla/5.0 (Linux; Android 14) Version/4.0 Chrome/156.0 Mobile NoxaAndroidApp',
);

function startPhone() {
  const heard = new Map<string, (message?: any) => void>();
  const pushed = new Map<string, (message: any) => void>();
  const host: Host = {
    on: (name, listener) => heard.set(name, listener),
    push: {
      createChannel: async () => {},
      register: () => ({ on: (name: string, listener: any) => pushed.set(name, listener) }),
    },
  };
  const page = createPageRecords();
  const startNOXAApp = vi.fn();
  initializeApp({ page, host, platform: androidApp, startNOXAApp });
  const tap = (additionalData: PushMessage['additionalData'], name = 'notification') =>
    pushed.get(name)?.({ additionalData });
  async function ready() {
    heard.get('ready')?.();
    await vi.dynamicImportSettled();
  }
  return { page, startNOXAApp, ready, pushed, tap };
}

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
});
afterEach(() => vi.useRealTimers());

it('starts at once in a browser', () => {
  const page = createPageRecords();
  const startNOXAApp = vi.fn(() => expect(page.deviceReady.ready).toBe(true));
  initializeApp({ page, host: { on() {} }, platform: browser, startNOXAApp });
  expect(startNOXAApp).toHaveBeenCalledOnce();
});

it('gives a phone time for the push message that opened it', async () => {
  localStorage.setItem('ngStorage-pushInfo', '{}');
  const { page, startNOXAApp, ready, tap } = startPhone();
  expect(startNOXAApp).not.toHaveBeenCalled();
  await ready();
  vi.advanceTimersByTime(1499);
  expect(startNOXAApp).not.toHaveBeenCalled();

  tap({ category: 'call', metadata: { callerId: '7', callerName: 'Ada' } });
  vi.advanceTimersByTime(5000);
  expect(page.callTrigger).toEqual({ id: '7', name: 'Ada', accepted: true, ready: true });
  expect(startNOXAApp).toHaveBeenCalledOnce();
});

it('registers for push messages after the first sign-in, and starts meanwhile', async () => {
  localStorage.setItem('ngStorage-pushInfo', 'null');
  const { page, startNOXAApp, ready, pushed } = startPhone();
  await ready();
  vi.advanceTimersByTime(1500);
  expect(page.intent.type).toBe('default');
  expect(startNOXAApp).toHaveBeenCalledOnce();
  expect(pushed.size).toBe(0);

  document.dispatchEvent(new Event('RegisterPush'));
  await vi.dynamicImportSettled();
  const told = vi.fn();
  document.addEventListener('PushTokenRegistration', told);
  pushed.get('registration')?.({ registrationId: 'abc', registrationType: 'FCM' });
  expect(page.notifications).toEqual({ pushToken: 'abc', pushType: 'FCM' });
  expect(told).toHaveBeenCalledOnce();
});

it.each<[string, string, PushMessage['additionalData'], string, object | null]>([
  ['a declined call', 'call_decline', {}, 'call_decline', { accepted: false, ready: true }],
  ['an accepted call', 'call_accept', {}, 'call_accept', { accepted: true, ready: true }],
  ['a missed call', 'notification', { category: 'missed_call' }, 'open_notification_center', null],
  ['a chat message', 'notification', { category: 'chat' }, 'clicked', null],
  ['a button of a message', 'open_file', {}, 'clicked', null],
  ['a message without category', 'notification', {}, 'default', null],
  ['a message to the open app', 'notification', { category: 'chat', foreground: true }, '', null],
])('knows what %s asks for', async (_, name, data, intent, call) => {
  localStorage.setItem('ngStorage-pushInfo', '{}');
  const { page, ready, tap } = startPhone();
  await ready();
  tap(data, name);
  expect(page.intent.type).toBe(intent);
  if (call) expect(page.callTrigger).toMatchObject(call);
  else expect(page.callTrigger).toBeNull();
});

it('leaves a declined call declined when a chat message is tapped afterwards', async () => {
  localStorage.setItem('ngStorage-pushInfo', '{}');
  const { page, ready, tap } = startPhone();
  await ready();
  tap({}, 'call_decline');
  tap({ category: 'chat' });
  expect(page.callTrigger).toMatchObject({ accepted: false, ready: true });
});

it.each([
  ['ada', 'call_accept', 'bob', 'call_decline'],
  ['bob', 'call_decline', 'ada', 'call_accept'],
])('accepts the right one of two callers before the line is up (%s %s first)', async (...answers) => {
  localStorage.setItem('ngStorage-pushInfo', '{}');
  const { page, ready, tap } = startPhone();
  await ready();
  const [first, firstAnswer, second, secondAnswer] = answers;
  tap({ category: 'call', metadata: { callerId: first } }, firstAnswer);
  tap({ category: 'call', metadata: { callerId: second } }, secondAnswer);
  expect(page.callTrigger).toMatchObject({ id: 'ada', accepted: true, ready: true });
});

it('takes the token of a single sign-on out of the address', () => {
  history.replaceState(null, '', '/join/1?access_token=secret&role=receiver');
  expect(takeAccessToken()).toEqual({ token: 'secret', isSingleSignOn: true });
  expect(location.pathname + location.search).toBe('/join/1?role=receiver');
  expect(takeAccessToken()).toBeNull();
});
