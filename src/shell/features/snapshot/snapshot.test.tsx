// @vitest-environment happy-dom
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';

import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { senderInCall } from '../collaboration/testing.tsx';
import snapshot from './plugin.ts';
import { middleBand, takeSnapshot } from './takeSnapshot.ts';

vi.mock(import('./takeSnapshot.ts'), async (original) => ({
  ...(await original()),
  takeSnapshot: vi.fn(async () => 'data:image/jpeg;base64,frame'),
}));

beforeAll(() => import('./SnapshotDialog.tsx'), 60_000);
afterEach(cleanup);

async function asked(sendTimer?: number, upload: unknown = { filename: 'a.jpg' }) {
  const call = await senderInCall({ plugins: [snapshot], answers: { 'POST /api/snapshots': upload } });
  const onCancel = vi.fn();
  act(() => call.shell.broadcasts.send('conference:openSnapshotDialog', { sendTimer, onCancel }));
  async function answerClaim(allowed: boolean) {
    await waitFor(() => expect(fieldsOf(call.sent.at(-1)?.[1]).content).toBe('whiteboard'));
    await act(async () =>
      call.receive('callControl:CLAIMANSWER', { content: 'whiteboard', allowed, time: Date.now() }),
    );
  }
  return { ...call, onCancel, answerClaim };
}

const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));

test("another member's request goes to the whiteboard without a press", async () => {
  const { shell, answerClaim, isCameraOn, onCancel } = await asked(0);
  const started = vi.spyOn(shell.callControl, 'startModule');
  await answerClaim(true);
  const invitation = `${shell.storage.data.credentials.hostname}/api/snapshots/c1/a.jpg`;
  const board = { data: 'data:image/jpeg;base64,frame', invitation };
  await waitFor(() => expect(started).toHaveBeenCalledWith('whiteboard', board));
  expect([isCameraOn(), shell.dialogs.isOpen(), onCancel.mock.calls]).toEqual([false, false, []]);
});

test.each([
  ['a refused claim', false, undefined],
  ['a failed upload', true, 'dialog.snapshot.text.notSent'],
])('after %s the dialog stays and the camera runs', async (_, isAllowed, error) => {
  const { answerClaim, told, isCameraOn } = await asked(undefined, 500);
  await press('dialog.snapshot.button.startWhiteboard');
  await answerClaim(isAllowed);
  await screen.findByRole('button', { name: 'dialog.snapshot.button.startWhiteboard' });
  expect([screen.queryByRole('alert')?.textContent, isCameraOn(), told('whiteboard')]).toEqual([
    error,
    true,
    [],
  ]);
});

test('an expert saves it, and the others are told', async () => {
  const { shell, told } = await asked();
  await press('dialog.snapshot.button.saveSnapshot');
  await waitFor(() => expect(shell.dialogs.isOpen()).toBe(false));
  expect(told('conference')).toEqual(['savedSnapshot']);
});

test('it opens above a call that rings, where its picture is seen', async () => {
  const { shell } = await asked();
  act(() => {
    const ringing = { plain: true, multiple: true, kind: 'mustAnswer' as const };
    shell.dialogs.show(() => 'Kim calls', {}, ringing).catch(() => {});
    shell.broadcasts.send('conference:openSnapshotDialog', {});
  });
  const button = await screen.findByRole('button', { name: 'dialog.snapshot.button.saveSnapshot' });
  expect([shell.dialogs.open.get().length, button.closest('[inert]')]).toEqual([2, null]);
});

test('without a picture it can only be closed, which calls the request off', async () => {
  vi.mocked(takeSnapshot).mockRejectedValueOnce(new Error('No picture'));
  const { onCancel } = await asked(0);
  await screen.findByText('dialog.snapshot.text.noPicture');
  fireEvent.click(screen.getByRole('button'));
  await waitFor(() => expect(onCancel).toHaveBeenCalledOnce());
});

test.each([
  [{ width: 320, height: 640 }, [0, 200, 320, 240]],
  [{ width: 640, height: 240 }, [160, 0, 320, 240]],
])('of a native view of %j the video is %j', (view, band) => {
  expect(middleBand(view, { width: 640, height: 480 })).toEqual(band);
});
