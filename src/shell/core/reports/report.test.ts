// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

import { RequestError } from '../../../shared/requests/RequestError.ts';
import { testShell } from '../../testing.tsx';
import { fakePlatform } from '../fakes.ts';
import { deviceName } from './report.ts';

async function set() {
  const { shell, answers, requests, said } = await testShell({
    user: { email: 'expert@example.com' },
    answers: { 'POST /api/problemreports': {} },
  });
  Object.assign(shell.storage.data, { token: 'sign-in', serviceToken: 'number' });
  const params = { joinID: 'call/invitation', password: 'abcde', token: 'reset', serviceId: '987654321' };
  vi.spyOn(shell.intent, 'getIntentState').mockReturnValue({ state: 'JOIN', params });
  vi.spyOn(shell.auth, 'getServiceId').mockReturnValue('123456789');
  vi.spyOn(shell.logger, 'jsLog', 'get').mockReturnValue(['a line']);
  shell.qosProvider.setConnectionType('LTE');
  return { answers, report: shell.report, requests, said };
}

it('carries what support needs, and nothing that opens an account or a call', async () => {
  const { report, requests } = await set();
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

it('says so when the server has not got it, and sends it once', async () => {
  const { answers, report, requests, said } = await set();
  answers['POST /api/problemreports'] = new RequestError(0);
  expect(await report.send()).toBe(false);
  expect(requests).toHaveLength(1);
  expect(said).toHaveBeenCalledWith({ text: 'dialog.problemreport.toast.failed', type: 'error' });
});

it.each([
  [{ android: true, androidApp: true, vuzix: true, hmt1: true }, 'HMT-1'],
  [{ android: true, androidApp: true, vuzix: true }, 'Vuzix'],
  [{ android: true, androidApp: true }, 'Android app'],
  [{ android: true }, 'Android browser'],
  [{}, 'chrome'],
])('%j is reported as %s', (platform, expected) => {
  expect(deviceName(fakePlatform(platform), 'Chrome/156')).toBe(expected);
});
