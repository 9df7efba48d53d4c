// @vitest-environment happy-dom
import { cleanup, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ComponentType } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import type { ProblemReport } from '../../../protocol/problemReports.ts';
// Here already when the text needs it, however busy the machine is.
import '../../../ui/sanitizeStoredHtml.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { fakeFrame } from '../../frame/fakeFrame.tsx';
import ContentDialog from './content/ContentDialog.tsx';
import InformationCenter from './InformationCenter.tsx';
import Licenses from './Licenses.tsx';

afterEach(cleanup);

const record: ProblemReport = {
  versionInformation: { type: 'web', version: '4.4.0', chcp: null },
  user: '',
  autoUpdateEnabled: true,
  autoUpdatePath: null,
  device: 'chrome',
  hostname: 'https://customer.example',
  newHostname: '',
  versions: { client: { version: '4.4.0' }, server: {} },
  connectionType: 'LTE',
  userAgent: 'Chrome',
  selectedCamera: '',
  selectedMicrophone: '',
  selectedOutput: '',
  contextData: '{}',
  jsLog: ['first line', 'last line'],
};

function open(Content: ComponentType<DialogProps>, locals = {}, more: object = {}) {
  const close = vi.fn();
  const report = { get: vi.fn(async () => record), send: vi.fn(async () => true) };
  const linkService = { start: vi.fn() };
  const frame = fakeFrame({}, { report, linkService, ...more });
  Object.assign(frame.shell.storage, { getDefaults: () => ({ credentials: { hostname: '' } }) });
  frame.show(<Content locals={locals} close={close} cancel={close} />);
  return { ...frame, close, linkService, report };
}

it('is one step on glasses: the report goes, the dialog closes', () => {
  const { close, report } = open(InformationCenter, { data: null }, { platform: { vuzix: true } });
  expect(report.send).toHaveBeenCalledExactlyOnceWith();
  expect(close).toHaveBeenCalledOnce();
});

it('shows a stored report from its comment to its last line, with nothing to change', () => {
  const { report } = open(InformationCenter, { data: { ...record, comments: 'It froze.' } });
  const texts = [...document.querySelectorAll('.report p')].map(({ textContent }) => textContent);
  expect(texts).toEqual(['It froze.', 'https://customer.example', 'first line', 'last line']);
  expect(screen.queryByRole('textbox')).toBeNull();
  expect(screen.queryByRole('button', { name: 'general.label.more' })).toBeNull();
  expect(report.get).not.toHaveBeenCalled();
});

it.each([
  ['the conference screen asks in a call', true, 1, 0],
  ['the shell asks where no such screen answers', false, 0, 1],
])('what happened: %s', async (_, answers, toScreen, dialogs) => {
  const rcMessenger = { hasListener: () => answers, send: vi.fn() };
  const callControl = { getCallID: () => 'call' };
  const { close, shell } = open(InformationCenter, {}, { callControl, rcMessenger });
  await userEvent.click(await screen.findByRole('button', { name: 'general.label.more' }));
  await userEvent.click(screen.getByText('dialog.infocenter.button.sendProblemReport'));
  expect(rcMessenger.send).toHaveBeenCalledTimes(toScreen);
  expect(close).toHaveBeenCalledTimes(toScreen);
  expect(shell.dialogs.show).toHaveBeenCalledTimes(dialogs);
});

it('keeps the server when the restart is declined', async () => {
  const { shell } = open(InformationCenter);
  shell.dialogs.show.mockRejectedValue(undefined);
  await userEvent.click(await screen.findByRole('button', { name: 'general.button.edit' }));
  const field = screen.getByRole<HTMLInputElement>('textbox');
  await userEvent.clear(field);
  await userEvent.type(field, 'https://other.example{Enter}');
  await vi.waitFor(() => expect(screen.getByDisplayValue('https://example.com')).toBeTruthy());
  expect(shell.storage.data.credentials.hostname).toBe('https://example.com');
});

it('shows the stored text, and shares the page that anybody can open', async () => {
  const content = '<p>Who we are</p>';
  const answer = { success: true, data: { data: [{ language: 'en', content, defaultContent: '' }] } };
  const app = { getLanguage: () => 'en', canShare: () => true, share: vi.fn() };
  const http = { call: async () => answer };
  const { linkService } = open(ContentDialog, { localContent: 'legal_notice' }, { app, http });
  await screen.findByText('Who we are');
  expect(linkService.start).toHaveBeenCalledWith('#legal-notice-content-container');
  await userEvent.click(screen.getByRole('button', { name: 'general.button.share' }));
  expect(app.share).toHaveBeenCalledWith({
    subject: 'feature.title.legal',
    chooserTitle: 'feature.title.legal',
    message: 'general.label.share.legal.message',
    url: 'https://example.com/api/contentmanagement/title/legal_notice/html',
  });
});

it('says so when a text can not be had', async () => {
  const notices = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('', { status: 404 }));
  open(Licenses);
  await screen.findByText('general.label.systemNotReachable');
  notices.mockRestore();
});
