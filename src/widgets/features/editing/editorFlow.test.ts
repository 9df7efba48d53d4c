import { expect, test, vi } from 'vitest';

import { createEditorFlow } from './editorFlow.ts';

function start() {
  const ends = { upload: (_hasArrived: boolean) => {}, save: (_isStored: boolean) => {} };
  const steps = {
    fault: () => undefined,
    resetsProgress: async () => false,
    save: vi.fn(() => new Promise<boolean>((resolve) => (ends.save = resolve))),
    tryCancel: () => false,
    tryCleanup: vi.fn(),
    isRestored: () => false,
    startOver: vi.fn(),
    leave: vi.fn(),
  };
  const flow = createEditorFlow(steps, {
    stop() {},
    haveArrived: () => new Promise((resolve) => (ends.upload = resolve)),
  });
  return { flow, steps, ends, close: flow.begin(), submitted: flow.submit() };
}

test('nothing is saved when an upload fails', async () => {
  const { flow, steps, ends, submitted } = start();
  ends.upload(false);
  await submitted;
  expect(steps.save).not.toHaveBeenCalled();
  expect(flow.saving.get()).toBeNull();
});

test('Cancel calls off a save that waits for an upload', async () => {
  const { flow, steps, ends, submitted } = start();
  flow.cancel();
  ends.upload(true);
  await submitted;
  expect(steps.save).not.toHaveBeenCalled();
  expect(flow.dialog.get()).toEqual({ question: 'unsaved' });
});

test('whoever has to choose a version does so before the save', async () => {
  const { flow, steps, ends } = start();
  flow.cancel();
  const conflict = { path: ['title', 'en'], mine: 'Pump', theirs: 'Valve' };
  let conflicts = [conflict];
  Object.assign(steps, { conflicts: () => conflicts });
  await flow.submit();
  expect(flow.dialog.get()).toEqual({ question: 'conflicts' });
  conflicts = [];
  flow.answer(true);
  ends.upload(true);
  await vi.waitFor(() => expect(steps.save).toHaveBeenCalledOnce());
});

test('what comes to concern others while the save waits is asked about before it', async () => {
  const { flow, steps, ends } = start();
  Object.assign(steps, { concernsOthers: () => true });
  ends.upload(true);
  await vi.waitFor(() => expect(flow.dialog.get()).toEqual({ question: 'concernsOthers' }));
  expect(steps.save).not.toHaveBeenCalled();
  flow.answer(true);
  ends.upload(true);
  await vi.waitFor(() => expect(steps.save).toHaveBeenCalledOnce());
});

test('what is emptied while the save looks who is at it keeps the record from being saved', async () => {
  const { flow, steps, ends, submitted } = start();
  const note = { title: 'Note', text: 'No title' };
  steps.resetsProgress = async () => {
    Object.assign(steps, { fault: () => note });
    return false;
  };
  ends.upload(true);
  await submitted;
  expect(flow.dialog.get()).toEqual({ note });
  expect(steps.save).not.toHaveBeenCalled();
});

test('a save that is sent cannot be discarded, and moves nobody who has gone elsewhere', async () => {
  const { flow, steps, ends, close, submitted } = start();
  ends.upload(true);
  await vi.waitFor(() => expect(steps.save).toHaveBeenCalled());
  flow.cancel();
  expect(flow.dialog.get()).toBeNull();

  close();
  ends.save(true);
  await submitted;
  expect(steps.leave).not.toHaveBeenCalled();
});
