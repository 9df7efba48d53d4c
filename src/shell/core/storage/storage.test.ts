// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';

import { createStorage } from './storage.ts';

const page = { notifications: { pushToken: '', pushType: '' } };
const start = (notifications = page.notifications) =>
  createStorage({ notifications }, localStorage, 'https://server.example/');
const stored = (field: string) => JSON.parse(localStorage.getItem(`ngStorage-${field}`) ?? 'null');

beforeEach(() => localStorage.clear());

it('keeps a written field at once, for the next start too', () => {
  start().data.token = 'abc';
  expect(stored('token')).toBe('abc');
  expect(start().data.token).toBe('abc');
});

it('writes every default at the first start, and the server address in one form', () => {
  start();
  expect(stored('storageVersionCounter')).toBe(3);
  expect(stored('credentials')).toEqual({ hostname: 'https://server.example' });
});

it('mends a server address that an earlier version stored', () => {
  localStorage.setItem('ngStorage-credentials', '{"hostname":"https://own.example/"}');
  expect(start().data.credentials.hostname).toBe('https://own.example');
});

it('keeps who this client is when the layout changed, and nothing else', () => {
  const { data } = start();
  Object.assign(data, { storageVersionCounter: 2, token: 'abc', serviceId: '123456789', theme: 'dark' });
  const next = start().data;
  expect(next).toMatchObject({
    storageVersionCounter: 3,
    token: 'abc',
    serviceId: '123456789',
    theme: 'light',
  });
});

it('takes settings without a layout number as current, and unreadable ones as missing', () => {
  localStorage.setItem('ngStorage-theme', '"dark"');
  localStorage.setItem('ngStorage-token', '{"broken');
  expect(start().data).toMatchObject({ theme: 'dark', token: null });
});

it('is like new after a reset', () => {
  start().data.theme = 'dark';
  localStorage.setItem('somebody else', 'stays');
  start().resetDefaults();
  expect(Object.keys(localStorage)).toEqual(['somebody else']);
  expect(start().data.theme).toBe('light');
});

it('takes the camera of this call before the lasting choice', () => {
  const storage = start();
  storage.data.selectedCamera = { deviceId: '1', label: 'one' };
  storage.data.tempSelectedCamera = { deviceId: '2', label: 'two' };
  expect(storage.getSelectedCamera()).toMatchObject({ deviceId: '2' });
});

it.each([
  ['nothing is known yet', null, true],
  ['the token was renewed', { pushToken: 'old', pushType: 'FCM', device: 'login' }, true],
  ['somebody else signed in', { pushToken: 'new', pushType: 'FCM', device: 'other' }, true],
  ['all is as before', { pushToken: 'new', pushType: 'FCM', device: 'login' }, false],
])('uploads the push registration when %s', (_, held, isUploaded) => {
  const storage = start({ pushToken: 'new', pushType: 'FCM' });
  storage.data.pushInfo = held;
  const upload = vi.fn();
  storage.updatePushInfo(upload);
  expect(upload).not.toHaveBeenCalled();

  storage.data.token = 'login';
  storage.updatePushInfo(upload);
  expect(upload).toHaveBeenCalledTimes(isUploaded ? 1 : 0);
  expect(storage.data.pushInfo).toEqual({ pushToken: 'new', pushType: 'FCM', device: 'login' });
});
