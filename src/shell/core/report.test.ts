// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { fakeHttp } from './fakes.ts';
import { createReport, deviceName, newest } from './report.ts';
import { createStorage } from './storage.ts';

const SERVER = 'https://service.example';

function set() {
  localStorage.clear();
  const storage = createStorage({ notifications: { pushToken: '', pushType: '' } }, localStorage, SERVER);
  Object.assign(storage.data, { token: 'sign-in', serviceToken: 'number', features: ['CHAT'] });
  const auth = {
    getServiceId: () => '123456789',
    getCurrentUser: () => ({ email: 'expert@example.com' }),
  };
  const { http, requests, answers } = fakeHttp(storage, { 'POST /api/problemreports': {} });
  const params = { joinID: 'call/invitation', password: 'abcde', token: 'reset', serviceId: '987654321' };
  const toast = { show: vi.fn() };
  const report = createReport({
    auth,
    http,
    toast,
    storage,
    platform: {},
    intent: { getIntentState: () => ({ state: 'JOIN', params }) },
    logger: { error: vi.fn(), jsLog: ['a line'] },
    qosProvider: { getTestResults: () => null, getConnectionType: () => 'LTE' },
    versionControl: { getVersion: async () => ({ type: 'web', version: '4.4.0', chcp: null }) },
  } as any);
  return { answers, auth, report, requests, storage, toast };
}

it('carries what support needs, and nothing that opens an account or a call', async () => {
  const { report, requests } = set();
  expect(await report.send('It froze.')).toBe(true);
  expect(requests[0]?.body).toMatchObject({
    user: '123456789 - expert@example.com',
    comments: 'It froze.',
    connectionType: 'LTE',
    jsLog: ['a line'],
  });
  const sent = JSON.stringify(requests[0]?.body);
  expect(sent).toContain('987654321');
  expect(sent).not.toMatch(/sign-in|invitation|abcde|reset/);
});

it('says so when the server has not got it', async () => {
  const { answers, report, toast } = set();
  answers['POST /api/problemreports'] = 500;
  expect(await report.send()).toBe(false);
  expect(toast.show).toHaveBeenCalledWith({ text: 'dialog.problemreport.toast.failed', type: 'error' });
});

it.each([
  [{ android: true, androidApp: true, vuzix: true, hmt1: true }, 'HMT-1'],
  [{ android: true, androidApp: true, vuzix: true }, 'Vuzix'],
  [{ android: true, androidApp: true }, 'Android app'],
  [{ android: true }, 'Android browser'],
  [{}, 'chrome'],
])('%j is reported as %s', (platform, expected) => {
  expect(deviceName(platform as any, 'Chrome/156')).toBe(expected);
});

it('leaves out the oldest lines of a long log', () => {
  expect(newest(['aaa', 'bb', 'c'], 3)).toEqual(['bb', 'c']);
  expect(newest(['aaa'], 3)).toEqual(['aaa']);
});
