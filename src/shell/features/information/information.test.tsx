// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ComponentType } from 'react';
import { afterEach, expect, it, vi } from 'vitest';

import type { ProblemReport } from '../../../protocol/problemReports.ts';
// Imported here, so that no test waits for this code on a busy machine.
import '../../../ui/stored/sanitizeStoredHtml.ts';
import { lateAnswer } from '../../core/fakes.ts';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { Root } from '../../frame/Root.tsx';
import { testShell, type Situation } from '../../testing.tsx';
import ContentDialog from './content/ContentDialog.tsx';
import HelpSystem from './content/HelpSystem.tsx';
import InformationCenter from './InformationCenter.tsx';
import Licenses from './Licenses.tsx';
import ProblemReportDialog from './ProblemReportDialog.tsx';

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

async function setUp(situation: Situation = {}) {
  const frame = await testShell(situation);
  const { report, storage } = frame.shell;
  storage.data.credentials = { hostname: 'https://example.com' };
  vi.spyOn(report, 'get').mockResolvedValue(record);
  vi.spyOn(report, 'send').mockResolvedValue(true);
  const close = vi.fn<() => void>();
  const open = <Locals,>(Content: ComponentType<DialogProps<Locals>>, locals: Locals) =>
    frame.show(<Content locals={locals} close={close} cancel={close} />);
  return { ...frame, close, open, report };
}

it('is one step on glasses: the report goes, the dialog closes', async () => {
  const { close, open, report } = await setUp({ platform: { vuzix: true } });
  open(InformationCenter, { data: null });
  expect(report.send).toHaveBeenCalledExactlyOnceWith();
  expect(close).toHaveBeenCalledOnce();
});

it('shows a stored report from its comment to its last line, with nothing to change', async () => {
  const { open, report } = await setUp();
  open(InformationCenter, { data: { ...record, comments: 'It froze.' } });
  const texts = [...document.querySelectorAll('.report p')].map(({ textContent }) => textContent);
  expect(texts).toEqual(['It froze.', 'first line', 'last line']);
  expect(screen.getByText('https://customer.example')).toBeTruthy();
  expect(screen.queryByRole('textbox')).toBeNull();
  expect(screen.queryByRole('button', { name: 'general.label.more' })).toBeNull();
  expect(report.get).not.toHaveBeenCalled();
});

it.each([
  ['the conference screen asks in a call', true, 1, 0],
  ['the shell asks where no such screen answers', false, 0, 1],
])('what happened: %s', async (_, answers, toScreen, dialogs) => {
  const { close, enterCall, open, shell } = await setUp({ page: 'conference' });
  await enterCall('call');
  vi.spyOn(shell.rcMessenger, 'hasListener').mockReturnValue(answers);
  const send = vi.spyOn(shell.rcMessenger, 'send');
  open(InformationCenter, {});
  await userEvent.click(await screen.findByRole('button', { name: 'general.label.more' }));
  await userEvent.click(screen.getByText('dialog.infocenter.button.sendProblemReport'));
  expect(send).toHaveBeenCalledTimes(toScreen);
  expect(close).toHaveBeenCalledTimes(toScreen);
  expect(shell.dialogs.open.get()).toHaveLength(dialogs);
});

it('takes no further word of a problem while it is sent, which would be gone with it', async () => {
  const { open, report } = await setUp();
  const { answer, arrive } = lateAnswer();
  vi.spyOn(report, 'send').mockReturnValue(answer as Promise<boolean>);
  open(ProblemReportDialog, {});
  await userEvent.type(screen.getByRole('textbox'), 'It froze.');
  await userEvent.click(screen.getByRole('button', { name: 'general.button.send' }));
  await userEvent.type(screen.getByRole('textbox'), ' Twice.');
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('It froze.');
  await act(async () => arrive(false));
  await userEvent.type(screen.getByRole('textbox'), ' Twice.');
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('It froze. Twice.');
});

it('keeps the server when the restart is declined', async () => {
  const { open, shell } = await setUp();
  open(InformationCenter, {});
  vi.spyOn(shell.dialogs, 'show').mockRejectedValue(undefined);
  await userEvent.click(await screen.findByRole('button', { name: 'general.button.edit' }));
  const field = screen.getByRole<HTMLInputElement>('textbox');
  await userEvent.clear(field);
  await userEvent.type(field, 'https://other.example{Enter}');
  await vi.waitFor(() => expect(screen.getByDisplayValue('https://example.com')).toBeTruthy());
  expect(shell.storage.data.credentials.hostname).toBe('https://example.com');
});

it('shows the stored text, whose links lead out of the client, and shares the page that anybody can open', async () => {
  const content = '<p>We belong to <a href="https://chamber.example/">our chamber</a></p>';
  const answer = { success: true, data: { data: [{ language: 'en', content, defaultContent: '' }] } };
  const share = vi.fn<() => Promise<void>>(async () => {});
  const openOutside = vi.fn<(url: string) => void>();
  const { shell, show } = await setUp({
    host: { openOutside, share },
    answers: { 'GET /api/contentmanagement/title/legal_notice': answer },
  });
  show(<Root shell={shell} />);
  void shell.dialogs.show(ContentDialog, { localContent: 'legal_notice' });
  await userEvent.click(await screen.findByRole('link', { name: 'our chamber' }));
  expect(openOutside.mock.calls.map(([url]) => url)).toEqual(['https://chamber.example/']);
  await userEvent.click(screen.getByRole('button', { name: 'general.button.share' }));
  expect(share).toHaveBeenCalledWith({
    subject: 'feature.title.legal',
    chooserTitle: 'feature.title.legal',
    message: 'general.label.share.legal.message',
    url: 'https://example.com/api/contentmanagement/title/legal_notice/html',
  });
});

it('a text that could not be loaded comes with the next try', async () => {
  const path = 'GET /api/contentmanagement/title/legal_notice';
  const { answers, open } = await setUp({ answers: { [path]: 500 } });
  open(ContentDialog, { localContent: 'legal_notice' });
  const again = await screen.findByRole('button', { name: 'general.button.tryAgain' });
  const entry = { language: 'en', content: '<p>Service Road 1</p>', defaultContent: '' };
  answers[path] = { success: true, data: { data: [entry] } };
  await userEvent.click(again);
  await screen.findByText('Service Road 1');
});

it.each([
  ['/help/', 'https://example.com/help/'],
  ['https://help.example/en', 'https://help.example/en'],
  ['javascript:alert(1)', undefined],
])('of the help that the server names as %s it shows %s', async (named, shown) => {
  const { open } = await setUp({ answers: { 'GET /api/helpsystem': named } });
  open(HelpSystem, {});
  if (shown) expect(await screen.findByTitle('feature.title.help_system')).toHaveProperty('src', shown);
  else await screen.findByText('general.label.systemNotReachable');
});

it('says so when a text can not be had', async () => {
  const notices = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('', { status: 404 }));
  (await setUp()).open(Licenses, {});
  await screen.findByText('general.label.systemNotReachable');
  notices.mockRestore();
});
