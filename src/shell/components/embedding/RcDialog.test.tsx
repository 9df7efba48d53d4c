// @vitest-environment happy-dom
import { cleanup } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';

import type { ToShell } from '../../../protocol/contract.ts';
import { events } from '../../../shared/events.ts';
import { testShell } from '../../testing.tsx';
import RcDialog from './RcDialog.tsx';

vi.mock('./RcWrapper.tsx', () => ({ default: () => null }));
afterEach(cleanup);

async function inDialog(features: string[] = []) {
  const { shell, show } = await testShell({ features, user: { email: 'me@example.com', role: 'expert' } });
  const frame = events<ToShell>();
  vi.spyOn(shell.rcMessenger, 'on').mockImplementation(frame.on);
  vi.spyOn(shell.rcMessenger, 'onReady').mockImplementation((run) => (run(), () => {}));
  show(<RcDialog locals={{ route: '/products', title: '' }} close={() => {}} cancel={() => {}} />);
  return { shell, frame };
}

test("a product's file is handed on to the tools of the call", async () => {
  const { shell, frame } = await inDialog();
  const shared = vi.fn();
  shell.broadcasts.on('products:share-file-in-conference', shared);
  const file = { fileID: '1', fileType: 'video' };
  frame.send('products:share-file-in-conference', file);
  expect(shared.mock.calls).toEqual([[file]]);
});

test.each([
  [['CAD_VIEWER'], [['cadViewer', { model: { id: 'm', quality: 'lq', lq: true, mix: false, hq: false } }]]],
  [[], []],
])("a product's model opens the 3D viewer only for a team that has it: %j", async (features, starts) => {
  const { shell, frame } = await inDialog(features);
  const started = vi.spyOn(shell.callControl, 'startModule');
  const model = { _id: 'm', metadata: { converted: { lq: 'small', mix: null } } };
  frame.send('products:open-cad-viewer', { model, qualitySetting: 'lq' });
  expect(started.mock.calls).toMatchObject(starts);
});

test('the shell knows of an open share sheet, which pauses the phone app', async () => {
  const { shell, frame } = await inDialog();
  for (const inIntent of [true, false]) {
    frame.send('update-app-state-intent', { inIntent });
    expect(shell.app.state.inIntent).toBe(inIntent);
  }
});
