// @vitest-environment happy-dom
import { cleanup } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import { fakeFrame } from '../../core/fakes.ts';
import { testShell, type Situation } from '../../testing.tsx';
import { openCadViewer } from './openCadViewer.ts';
import { passEscape } from './passEscape.ts';
import RcDialog from './RcDialog.tsx';

vi.mock('./RcWrapper.tsx', () => ({ default: () => null }));
afterEach(cleanup);

type Shell = Awaited<ReturnType<typeof testShell>>['shell'];

async function inDialog(situation: Situation = {}, prepare: (shell: Shell) => void = () => {}) {
  const { shell, show, opened } = await testShell({
    user: { email: 'me@example.com', role: 'expert' },
    ...situation,
  });
  prepare(shell);
  const close = vi.fn();
  show(<RcDialog locals={{ route: '/products', title: '' }} close={close} cancel={() => {}} />);
  const { frame, say } = fakeFrame();
  shell.rcMessenger.register(frame, { isInDialog: true });
  return { shell, say, close, opened };
}

test("a product's file is handed on to the tools of the call", async () => {
  const { shell, say } = await inDialog();
  const shared = vi.fn();
  shell.broadcasts.on('products:share-file-in-conference', shared);
  const file = { fileID: '1', fileType: 'video' };
  say('products:share-file-in-conference', file);
  expect(shared.mock.calls).toEqual([[file]]);
});

const chosen = {
  model: { _id: 'm', metadata: { converted: { lq: 'small', mix: null } } },
  qualitySetting: '2',
};
const started = ['cadViewer', { model: { id: 'm', quality: '2', lq: true, mix: false, hq: false } }];

test.each([
  [['CAD_VIEWER'], [started]],
  [[], []],
])("a product's model opens the 3D viewer only for a team that has it: %j", async (features, starts) => {
  const { shell, say } = await inDialog({ features });
  const start = vi.spyOn(shell.callControl, 'startModule');
  say('products:open-cad-viewer', chosen);
  expect(start.mock.calls).toMatchObject(starts);
});

test("over the products' own page a model opens one viewer", async () => {
  const { shell, say } = await inDialog({ features: ['CAD_VIEWER'] }, (shell) => {
    shell.rcMessenger.onReady(() => shell.rcMessenger.on('products:open-cad-viewer', openCadViewer(shell)));
  });
  const start = vi.spyOn(shell.callControl, 'startModule');
  say('products:open-cad-viewer', chosen);
  expect(start).toHaveBeenCalledOnce();
});

test('whoever is sent to the dashboard leaves the dialog, also where a call keeps its page', async () => {
  const { say, close, opened } = await inDialog();
  say('redirect-to-dashboard', {});
  expect(close).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(opened).toHaveBeenCalledWith('DASHBOARD'));
});

test('a way that the shell has taken already, such as to the sign-in page, is not crossed', async () => {
  const { shell, say, opened } = await inDialog({ features: ['PRODUCTS'] });
  const isOpen = shell.router.go('PRODUCTS');
  say('redirect-to-dashboard', {});
  expect(await isOpen).toBe(true);
  await shell.router.settled();
  expect(opened).not.toHaveBeenCalled();
});

test('Escape pressed in a frame reaches the dialog around it, unless a window of the frame needs it', () => {
  const frame = document.body.appendChild(document.createElement('div')) as unknown as HTMLIFrameElement;
  const page = document.implementation.createHTMLDocument();
  Object.assign(frame, { contentDocument: page });
  const heard = vi.fn<(event: KeyboardEvent) => void>();
  document.body.addEventListener('keydown', heard, { once: true });
  const press = (key: string) =>
    page.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));

  passEscape(frame, new AbortController());
  press('a');
  page.body.innerHTML = '<div aria-modal="true"></div>';
  press('Escape');
  expect(heard).not.toHaveBeenCalled();
  page.body.innerHTML = '';
  press('Escape');
  expect(heard.mock.calls.map(([{ key }]) => key)).toEqual(['Escape']);
});
